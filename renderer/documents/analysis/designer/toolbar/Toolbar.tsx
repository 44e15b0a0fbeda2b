/*
 * Draws the tools of a document from the looks at the cursor and holds no state of its own. A tool
 * that changes the text builds an editor command and passes it to run; the effect comes back as
 * new looks in the props. Files and the resources panel go to callbacks of their own instead.
 */
import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  AppstoreAddOutlined,
  BoldOutlined,
  CheckSquareOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  OrderedListOutlined,
  PaperClipOutlined,
  PictureOutlined,
  StrikethroughOutlined,
  UnderlineOutlined,
  UnorderedListOutlined,
} from '@ant-design/icons';
import { Select } from 'antd';
import type { Command } from 'prosemirror-state';
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { entriesOf } from '../../../../kernel/records';
import type { NamedText, TextKey } from '../../../../locales/texts';
import { feedback } from '../../../../shell/core/feedback';
import { setBlockStyle, setLink, setStyle, toggle } from '../../../../shell/ui/richText/commands';
import { ColourTool, FileTool, LinkTool, ToolButton } from '../../../../shell/ui/richText/tools';
import { isDocumentLink } from '../../cleanDocument';
import { type BlockStyle, type ListKind, setBlock, toggleListKind } from '../commands';
import type { Looks } from '../looks';
import { TablePicker } from './TablePicker';

/**
 * The props are compared shallowly by memo, so looks and the callbacks have to keep their identity
 * while nothing changes. A new object or arrow function per render of the owner would redraw the
 * toolbar each time.
 */
interface ToolbarProps {
  looks: Looks;
  run(command: Command): void;
  showsResources: boolean;
  onResources(): void;
  /**
   * Gets the files of both the picture and the attachment tool; the picture tool differs in that
   * its chooser asks for images.
   */
  onFiles(files: readonly File[]): void;
  /** What stands at its end. */
  children?: ReactNode;
}

/**
 * Each key serves three times: as the mark given to toggle, as the field of looks that lights the
 * button, and as the translation key. A further mark needs all three.
 */
const MARKS = {
  strong: BoldOutlined,
  em: ItalicOutlined,
  underline: UnderlineOutlined,
  strike: StrikethroughOutlined,
} as const;
/**
 * The keys are the very values written to text-align and compared with looks.align, and they name
 * the labels too.
 */
const ALIGNMENTS = { left: AlignLeftOutlined, center: AlignCenterOutlined, right: AlignRightOutlined };
/**
 * Labels carry their namespace, because the text for check lists lives in another one than those
 * for bullets and numbers.
 */
const LISTS: Readonly<
  Record<ListKind, [label: NamedText<'components/richText' | 'pages/analysisDocument'>, icon: ReactNode]>
> = {
  bullet: ['components/richText:bullets', <UnorderedListOutlined key="bullet" />],
  ordered: ['components/richText:numbers', <OrderedListOutlined key="ordered" />],
  check: ['pages/analysisDocument:checks', <CheckSquareOutlined key="check" />],
};
/**
 * Zero is plain text and 1 to 5 are heading levels; the menu lists them in this order.
 */
const BLOCKS: readonly BlockStyle[] = [0, 1, 2, 3, 4, 5, 'quote'];

/** It is drawn again when what it shows has changed, and not with every letter. */
export const Toolbar = memo(function Toolbar(props: ToolbarProps) {
  const { looks, run, showsResources, onResources, onFiles, children } = props;
  const { t } = useTranslation(['components/richText', 'pages/analysisDocument']);
  // With several namespaces loaded, a key without a prefix is looked up in the first,
  // components/richText. Texts of the document page need the prefix added here.
  const own = (key: TextKey<'pages/analysisDocument'>) => t(`pages/analysisDocument:${key}`);
  // The quote is sorted out first, then zero is told from the levels by being falsy: 2 gives the
  // heading label with level 2, and 0 gives the label for text.
  const block = (style: BlockStyle) => {
    if (style === 'quote') return t('quote');
    return style ? t('heading', { level: style }) : t('text');
  };
  // The alignment buttons work as switches: a click on the one that is on sends an empty
  // text-align, and a click on another sends its side. With center on, center sends an empty value
  // and right sends right.
  return (
    <div className="yqt-document-tools" role="toolbar" aria-label={t('toolbar')}>
      <div className="yqt-document-actions">
        <ToolButton
          label={own('resources')}
          icon={<AppstoreAddOutlined />}
          isOn={showsResources}
          onClick={onResources}
        />
      </div>
      <div className="yqt-document-looks">
        <Select
          size="small"
          variant="borderless"
          popupMatchSelectWidth={false}
          aria-label={t('block')}
          value={looks.block}
          options={BLOCKS.map((value) => ({ value, label: block(value) }))}
          onChange={(style) => run(setBlock(style))}
        />
        {entriesOf(MARKS).map(([mark, Icon]) => (
          <ToolButton key={mark} label={t(mark)} icon={<Icon />} isOn={looks[mark]} onClick={() => run(toggle(mark))} />
        ))}
        <ColourTool
          label={t('colour')}
          icon={<FontColorsOutlined />}
          value={looks.colour}
          onChange={(colour) => run(setStyle('color', colour))}
        />
        {entriesOf(ALIGNMENTS).map(([side, Icon]) => (
          <ToolButton
            key={side}
            label={t(side)}
            icon={<Icon />}
            isOn={looks.align === side}
            onClick={() => run(setBlockStyle('text-align', looks.align === side ? '' : side))}
          />
        ))}
        {entriesOf(LISTS).map(([kind, [name, icon]]) => (
          <ToolButton
            key={kind}
            label={t(name)}
            icon={icon}
            isOn={looks.list === kind}
            onClick={() => run(toggleListKind(kind))}
          />
        ))}
        <LinkTool
          address={looks.link}
          onChange={(address) => {
            // An empty address is passed on without the check. Any other has to be accepted by
            // isDocumentLink; if not, no command runs, the text stays as it was and a warning
            // appears.
            if (address === '' || isDocumentLink(address)) run(setLink(address));
            else feedback?.message.warning(own('linkRefused'));
          }}
        />
        <FileTool label={t('picture')} icon={<PictureOutlined />} accept="image/*" onFiles={onFiles} />
        <FileTool label={own('attachment')} icon={<PaperClipOutlined />} onFiles={onFiles} />
        <TablePicker run={run} />
      </div>
      {children}
    </div>
  );
});
