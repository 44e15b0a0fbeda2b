/*
 * Edits the title of a component in a dialog. The look of the whole title is React state, while
 * the text and the look of marked parts live in a rich text box outside of React's control. The
 * tools change one or the other, and saving cleans the box's markup and joins it with the state.
 * Without a list of fields the title is plain: marked parts get no look of their own and no markup
 * is saved. The box is created in an effect and shared through a ref, so handlers can use it only
 * after mounting.
 */
import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  BoldOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  TagOutlined,
  UnderlineOutlined,
} from '@ant-design/icons';
import { Button, Empty, Input, Radio, Select, Tree } from 'antd';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { sanitizeTitleRichText, TITLE_FIELD, titleRichTextToPlainText } from '../../charts/core/frame/titleRichText';
import { hasTitleFormatting, TITLE_FONT_SIZES, type TitleEditor } from '../../dashboard/adhoc/titles/editorState';
import { listTitleFields, titleFieldElement } from '../../dashboard/adhoc/titles/tokens';
import { fontFamilies } from '../../dashboard/records/fontFamilies';
import { createHtmlCleaner } from '../../kernel/html/cleanHtml';
import { entriesOf } from '../../kernel/records';
import { feedback } from '../../shell/core/feedback';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { ChoicePanel } from '../../shell/ui/menu/ChoicePanel';
import { ColourTool, ToolButton } from '../../shell/ui/richText/tools';
import { LmRichText } from '../../widgets/rich-text/LmRichText';
import { type TitleFieldOption, titleFieldTree } from './fieldTree';
import './titles.css';

interface TitleDialogProps<Editor extends TitleEditor> {
  editor: Editor;
  /** What the title can name. Without a list it is plain text in one font. */
  fields?: readonly TitleFieldOption[];
  onClose(): void;
  /**
   * Saving does not call `onClose`, which is passed on for cancelling only.
   */
  onSave(editor: Editor): void;
}

/**
 * Handed to the box as its limit; saving does not measure the text again.
 */
const LONGEST = 100;
const ALIGNMENTS = { left: AlignLeftOutlined, center: AlignCenterOutlined, right: AlignRightOutlined };
/**
 * The names serve twice: as members of the editor's state, and as commands for marked text.
 */
const LOOKS = { bold: BoldOutlined, italic: ItalicOutlined, underline: UnderlineOutlined };

/**
 * Keeps the elements that make lines; saving then turns line breaks and other runs of whitespace
 * into single spaces.
 */
const cleanPlainTitle = createHtmlCleaner({ tags: ['br', 'p', 'div'] });

/**
 * Makes the fields that are in the box at this moment uneditable, so that nobody types inside one
 * and changes its text.
 */
const keepFieldsWhole = (box: LmRichText) => {
  for (const field of box.rootElement.querySelectorAll<HTMLElement>(`[${TITLE_FIELD}]`)) {
    field.contentEditable = 'false';
  }
};

/** The title of a component: its text, with the look of the whole or of marked parts, and with fields where it can name them. */
export function TitleDialog<Editor extends TitleEditor>({ editor, fields, onClose, onSave }: TitleDialogProps<Editor>) {
  const { t } = useTranslation(['pages/analysisDocument', 'components/richText']);
  // Starts from the editor given at opening; a later one does not replace what was changed here.
  const [edited, setEdited] = useState(editor);
  const box = useRef<LmRichText>(undefined);
  // An empty list is not plain: the look of parts and the picker, then without entries, are still
  // offered.
  const isPlain = fields === undefined;

  /** To the marked part, or to all of it. */
  const dress = (patch: Partial<TitleEditor>, command: string, argument?: string) => {
    // A look for the whole also switches to "custom", since the look is shown only in that mode.
    // With a marked part the state stays as it is, and the box runs the command on it.
    if (isPlain || !box.current!.isMarked) setEdited((last) => ({ ...last, ...patch, fontMode: 'custom' }));
    else box.current!.run(command, argument);
  };
  const resize = (fontSize: number) => {
    // The patch carries the real size for the whole title; the command's "7" is only a marker for
    // a marked part, replaced just below.
    dress({ fontSize }, 'fontSize', '7');
    // Browsers know seven sizes only: the largest one marks what was meant.
    for (const part of box.current!.rootElement.querySelectorAll<HTMLElement>('[style*="xxx-large"]')) {
      // With 18 chosen, a part that the browser has set to xxx-large ends with 18px.
      part.style.fontSize = `${fontSize}px`;
    }
  };

  const save = () => {
    // Cleaned before anything is derived from it, so that the text, the test for formatting and
    // the fields all speak of the same markup.
    const markup = sanitizeTitleRichText(box.current!.getValue());
    const value = titleRichTextToPlainText(markup).trim();
    // A title of spaces alone is empty after trimming: the reader is warned, nothing is saved and
    // the dialog stays open.
    if (!value) {
      feedback?.message.warning(t('emptyTitle'));
      return;
    }
    // Markup is kept only where it has formatting and the title is not plain. Otherwise the text
    // alone is saved, with no field bound to it.
    const isDressed = !isPlain && hasTitleFormatting(markup);
    // The plain text is saved beside the markup in either case. In a plain title "a", a line break
    // and "b" become "a b". Of several fields the first one is bound, and kept markup forces the
    // "custom" mode.
    onSave({
      ...edited,
      value: isPlain ? value.replace(/\s+/g, ' ') : value,
      richText: isDressed ? markup : '',
      fieldBinding: listTitleFields(isDressed ? markup : '')[0] ?? null,
      fontMode: isDressed ? 'custom' : edited.fontMode,
    });
  };

  // In "auto" mode the chosen look stays in the state but is neither shown nor marked on the
  // buttons. A click on bold there turns it on, even if the state already says bold.
  const isCustom = edited.fontMode === 'custom';
  return (
    <BasicModal open title={t('editTitle')} width={680} onCancel={onClose} onOk={save}>
      <div className="yqt-title-tools" role="toolbar" aria-label={t('font')}>
        <Radio.Group
          size="small"
          value={edited.fontMode}
          options={(['auto', 'custom'] as const).map((value) => ({ value, label: t(`fontModes.${value}`) }))}
          onChange={({ target }) => setEdited({ ...edited, fontMode: target.value })}
        />
        <Select
          size="small"
          style={{ width: 116 }}
          aria-label={t('fontFamily')}
          value={edited.fontFamily}
          popupMatchSelectWidth={false}
          options={fontFamilies().map(({ name, value }) => ({ value, label: name }))}
          onChange={(fontFamily) => dress({ fontFamily }, 'fontName', fontFamily)}
        />
        <Select
          size="small"
          style={{ width: 62 }}
          aria-label={t('components/richText:size')}
          value={edited.fontSize}
          options={TITLE_FONT_SIZES.map((value) => ({ value, label: value }))}
          onChange={resize}
        />
        {Object.entries(LOOKS).map(([name, Icon]) => {
          const look = name as keyof typeof LOOKS;
          // The translations name two of the looks differently from the state.
          const label = ({ bold: 'strong', italic: 'em', underline: 'underline' } as const)[look];
          return (
            <ToolButton
              key={name}
              label={t(`components/richText:${label}`)}
              icon={<Icon />}
              isOn={isCustom && edited[look]}
              onClick={() => dress({ [look]: !(isCustom && edited[look]) }, look)}
            />
          );
        })}
        <ColourTool
          label={t('components/richText:colour')}
          icon={<FontColorsOutlined style={{ borderBottom: `2px solid ${edited.color}` }} />}
          value={edited.color}
          onChange={(color) => color && dress({ color }, 'foreColor', color)}
        />
        <span className="yqt-title-divider" />
        {entriesOf(ALIGNMENTS).map(([textAlign, Icon]) => (
          <ToolButton
            key={textAlign}
            label={t(`components/richText:${textAlign}`)}
            icon={<Icon />}
            isOn={edited.textAlign === textAlign}
            onClick={() => setEdited({ ...edited, textAlign })}
          />
        ))}
        {fields && (
          <FieldPicker
            fields={fields}
            onPick={(option) => {
              const piece = titleFieldElement(option);
              // An option for which no element can be made inserts nothing.
              if (piece) box.current!.insertPiece(piece);
            }}
          />
        )}
      </div>
      <div
        className="yqt-title-editor"
        style={{
          textAlign: edited.textAlign as 'left',
          ...(isCustom && {
            fontFamily: edited.fontFamily,
            fontSize: edited.fontSize,
            fontWeight: edited.bold ? 700 : 400,
            fontStyle: edited.italic ? 'italic' : 'normal',
            textDecoration: edited.underline ? 'underline' : 'none',
            color: edited.color,
          }),
        }}
      >
        <TitleText ref={box} editor={editor} isPlain={isPlain} />
      </div>
    </BasicModal>
  );
}

interface TitleTextProps {
  editor: Pick<TitleEditor, 'value' | 'richText'>;
  isPlain: boolean;
  /**
   * Filled by the effect of TitleText, and undefined until then.
   */
  ref: RefObject<LmRichText | undefined>;
}

/** What is written, from the text with which the dialog opens. */
function TitleText({ editor, isPlain, ref }: TitleTextProps) {
  const place = useRef<HTMLDivElement>(null);
  // Keeps the props of the first render. With the current ones, a new `editor` object from the
  // parent would run the effect again and replace the box, with all that was written in it.
  const [first] = useState({ editor, isPlain });
  useEffect(() => {
    const text = document.createElement('p');
    // Set as text, so that a title such as "a < b" is not read as markup.
    text.textContent = first.editor.value;
    // Saved markup comes first; the paragraph made from the plain value serves where there is
    // none.
    const box = new LmRichText(place.current!, {
      buttons: [],
      maxLength: LONGEST,
      clean: first.isPlain ? cleanPlainTitle : sanitizeTitleRichText,
      value: first.editor.richText || text.outerHTML,
    });
    keepFieldsWhole(box);
    box.focus();
    ref.current = box;
    // Removes the box when the dialog goes, and before the effect would build another one.
    return () => box.destroy();
  }, [first, ref]);
  return <div ref={place} />;
}

interface FieldPickerProps {
  fields: readonly TitleFieldOption[];
  onPick(option: TitleFieldOption): void;
}

function FieldPicker({ fields, onPick }: FieldPickerProps) {
  const { t } = useTranslation('pages/analysisDocument');
  const [search, setSearch] = useState('');
  const tree = titleFieldTree(fields, search);
  // Holds the children only, by their keys in the tree; the groups above them are not options.
  const options = new Map(
    tree.flatMap(({ children = [] }) => children.map(({ key, option }) => [key, option] as const)),
  );
  // The tree gets the search text as its key because `defaultExpandAll` works only at mounting:
  // each new search builds it again with its groups open.
  const list = (close: () => void) => (
    <div className="yqt-title-fields">
      <Input
        size="small"
        allowClear
        aria-label={t('search')}
        placeholder={t('search')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {tree.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noFields')} />}
      {tree.length > 0 && (
        <Tree
          key={search}
          aria-label={t('field')}
          blockNode
          defaultExpandAll
          treeData={tree}
          onSelect={([key]) => {
            const option = options.get(String(key));
            // Nothing is found for a group, or when a click takes a selection back and no key is
            // left; the panel then stays open.
            if (!option) return;
            close();
            onPick(option);
          }}
        />
      )}
    </div>
  );
  return (
    <ChoicePanel content={list}>
      <Button type="text" size="small" icon={<TagOutlined />}>
        {t('insertField')}
      </Button>
    </ChoicePanel>
  );
}
