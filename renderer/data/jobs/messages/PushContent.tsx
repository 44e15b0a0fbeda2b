/*
 * Shows the title and text of a message and edits them in a dialog. The stored texts carry machine
 * tokens while people see word tokens, so texts are converted on the way in and back on
 * confirming. The editor works on its own state, and nothing reaches the form before OK. Choosing
 * a data sheet loads its columns, offered as tokens to insert, and its declared parameters, whose
 * defaults fill the parameter list. Typing and inserting both end in change, which keeps the ref
 * and the state in step.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Input, Spin } from 'antd';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn, SheetParam } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { columnToken, dateToken, withMachineTokens, withWordTokens } from '../../../kernel/valueTokens';
import { getColmunById } from '../../../services/datasheet';
import { SheetSelect } from '../../../shell/ui/data/SheetSelect';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useInsertion } from '../parts/useInsertion';
import { useTokenWords } from '../parts/useTokenWords';
import { ValueChips } from '../parts/ValueChips';
import type { MessageContent } from './record';

interface PushContentTriggerProps {
  /**
   * Optional because a surrounding Form.Item supplies both, as PushTask does.
   */
  value?: MessageContent;
  onChange?(content: MessageContent): void;
}

/** What a message says, and the dialog in which it is written. */
export function PushContentTrigger({ value, onChange }: PushContentTriggerProps) {
  const { t } = useTranslation('pages/datapush');
  // The editor is mounted only while this is true, so each opening starts from `value` again and a
  // cancelled draft is gone.
  const [isOpen, setOpen] = useState(false);
  const words = useTokenWords();
  const shown = (text = '') => withWordTokens(text, words);
  return (
    <div className="yqt-push-content">
      <div>
        <p>
          {t('task.title')}: {shown(value?.title)}
        </p>
        <p>
          {t('task.content')}: {shown(value?.content)}
        </p>
      </div>
      <Button icon={<EditOutlined />} aria-label={t('editor.edit')} onClick={() => setOpen(true)} />
      {isOpen && (
        <PushContentEditor
          content={value ?? {}}
          onOk={(content) => {
            onChange?.(content);
            setOpen(false);
          }}
          onCancel={() => setOpen(false)}
        />
      )}
    </div>
  );
}

interface PushContentEditorProps {
  content: MessageContent;
  onOk(content: MessageContent): void;
  onCancel(): void;
}

/**
 * Shared by all editors, so it must not be changed in place; ParamsEditor answers with new arrays
 * made by `with`, `toSpliced` or spreading.
 */
const NO_PARAMS: NonNullable<MessageContent['params']> = [];

function PushContentEditor({ content, onOk, onCancel }: PushContentEditorProps) {
  const { t } = useTranslation('pages/datapush');
  const words = useTokenWords();
  // Converted once, on mounting; a later change of `content` doesn't reach an open editor.
  const [texts, setTexts] = useState({
    title: withWordTokens(content.title ?? '', words),
    content: withWordTokens(content.content ?? '', words),
  });
  // Holds the texts as of the last change, even before React has rendered them.
  const latest = useRef(texts);
  // An empty string in the record means no sheet. Inside the editor that is undefined, and confirm
  // turns it back.
  const [sheet, setSheet] = useState<Id | undefined>(content.data_sheet || undefined);
  const [params, setParams] = useState(content.params ?? NO_PARAMS);
  const read = useLoaded(sheet, getColmunById);
  const { fieldProps, insert } = useInsertion<keyof typeof texts>('content');

  // The parameters of another sheet begin with its defaults, once they are known.
  const [filledFor, setFilledFor] = useState(sheet);
  // filledFor starts as the stored sheet, so the stored parameters survive its loading. After a
  // new choice it is undefined, which lets the defaults of that sheet in.
  if (read.value && filledFor !== sheet) {
    // Makes the test above false for the next pass; without it the component would go on rendering
    // endlessly.
    setFilledFor(sheet);
    // A declared `year` without a default becomes `{ name: 'year', value: '' }`, so its input is
    // controlled from the start.
    setParams((read.value.params ?? []).map(({ name, default: usual }) => ({ name, value: usual ?? '' })));
  }

  const change = (name: keyof typeof texts, text: string) => {
    // The ref is written first, so two changes before a render, say of title and then content,
    // build on each other and neither is lost.
    latest.current = { ...latest.current, [name]: text };
    setTexts(latest.current);
  };
  // Hands over a reader instead of a text, so the token goes into the current text of the field,
  // not into that of an earlier render.
  const insertToken = (token: string) => insert(token, (name) => latest.current[name], change);

  // Without a sheet the parameters are dropped, since there is nothing left to read with them.
  function confirm(): void {
    onOk({
      title: withMachineTokens(texts.title, words),
      content: withMachineTokens(texts.content, words),
      data_sheet: sheet ?? '',
      params: sheet === undefined ? [] : params,
    });
  }

  return (
    <BasicModal open title={t('editor.title')} width={960} onOk={confirm} onCancel={onCancel}>
      <div className="yqt-push-editor">
        <div>
          <label htmlFor="push_title">{t('task.title')}</label>
          <Input.TextArea
            id="push_title"
            rows={2}
            value={texts.title}
            onChange={({ target }) => change('title', target.value)}
            {...fieldProps('title')}
          />
          <label htmlFor="push_text">{t('task.content')}</label>
          <Input.TextArea
            id="push_text"
            rows={12}
            value={texts.content}
            onChange={({ target }) => change('content', target.value)}
            {...fieldProps('content')}
          />
        </div>
        <div>
          <h4>{t('editor.systemValues')}</h4>
          <ValueChips names={Object.values(words.dates)} onChoose={(name) => insertToken(dateToken(name))} />
          <h4>{t('editor.keyongdeshujubiaodongtaizhi')}</h4>
          <SheetSelect
            value={sheet}
            onChange={(next) => {
              setSheet(next);
              // Empties the list at once, so the old sheet's values don't stand beside the new one
              // while it loads.
              setParams(NO_PARAMS);
              // Even if the same sheet is chosen again, its defaults are filled in anew.
              setFilledFor(undefined);
            }}
          />
          <Spin spinning={read.loading}>
            <ValueChips
              names={(read.value?.columns ?? []).map(({ o_name }: DatasheetColumn) => o_name)}
              onChoose={(name) => insertToken(columnToken(name, words))}
            />
          </Spin>
          {sheet !== undefined && (
            <ParamsEditor value={params} onChange={setParams} declared={read.value?.params ?? []} />
          )}
        </div>
      </div>
    </BasicModal>
  );
}

interface ParamsEditorProps {
  value: NonNullable<MessageContent['params']>;
  onChange(params: NonNullable<MessageContent['params']>): void;
  /**
   * Feeds the suggestions for names only; other names can be typed as well.
   */
  declared: readonly SheetParam[];
}

/** The values with which the data sheet is read. */
function ParamsEditor({ value, onChange, declared }: ParamsEditorProps) {
  // Keeps no state: each edit hands a new list to onChange. Rows are keyed by position because a
  // name may be empty or repeated while it is typed.
  const { t } = useTranslation(['pages/datapush', 'common']);
  return (
    <section>
      <h4>{t('editor.params')}</h4>
      {value.map((param, place) => (
        <div key={place} className="yqt-push-param">
          <Input
            list="push_params"
            aria-label={t('editor.paramName')}
            placeholder={t('editor.paramName')}
            value={param.name}
            onChange={({ target }) => onChange(value.with(place, { ...param, name: target.value }))}
          />
          <Input
            aria-label={param.name || t('editor.paramValue')}
            placeholder={t('editor.paramValue')}
            value={param.value}
            onChange={({ target }) => onChange(value.with(place, { ...param, value: target.value }))}
          />
          <Button
            type="text"
            icon={<DeleteOutlined />}
            aria-label={t('common:shanchu')}
            onClick={() => onChange(value.toSpliced(place, 1))}
          />
        </div>
      ))}
      <datalist id="push_params">
        {declared.map(({ name }) => (
          <option key={name} value={name} />
        ))}
      </datalist>
      <Button
        size="small"
        type="dashed"
        icon={<PlusOutlined />}
        onClick={() => onChange([...value, { name: '', value: '' }])}
      >
        {t('editor.addParam')}
      </Button>
    </section>
  );
}
