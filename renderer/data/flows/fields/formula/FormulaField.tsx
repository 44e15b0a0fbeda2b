/*
 * Shows a stored formula as code next to a button and edits it in a dialog on a draft. The draft
 * is also the switch of the dialog: a string, even an empty one, means open, and undefined means
 * closed. Typing reaches only the draft, and the field's value changes on OK. Beside the editor
 * stands a searchable list of fields; a click hands the field's value to the editor through its
 * ref.
 */
import { EditOutlined } from '@ant-design/icons';
import { Alert, Button, Input, Spin } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { selectTranslation } from '../../../../shell/core/flowWorkbench';
import { useAppStore } from '../../../../shell/core/store';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { CodeEditor, type CodeEditorHandle } from '../../../../shell/ui/editor/CodeEditor';
import type { FieldProps } from '../../form/types';
import { useChoices } from '../choice/useChoices';
import './formula.css';

/** A computation over the fields of the input data. */
export function FormulaField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const [draft, setDraft] = useState<string>();
  const text = String(value ?? '');
  return (
    <div className="yqt-flow-summary">
      {text ? <code>{text}</code> : <span className="yqt-flow-nothing">{t('noFormula')}</span>}
      <Button size="small" icon={<EditOutlined />} disabled={disabled} onClick={() => setDraft(text)}>
        {t('edit')}
      </Button>
      <BasicModal
        open={draft !== undefined}
        title={schema.label || t('formula')}
        width={760}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // An emptied formula goes out as an empty string, not as undefined, and the draft is
          // cleared afterwards to close the dialog.
          onChange(draft);
          setDraft(undefined);
        }}
      >
        <FormulaEditor schema={schema} text={draft ?? ''} onChange={setDraft} />
      </BasicModal>
    </div>
  );
}

interface FormulaEditorProps extends Pick<FieldProps, 'schema'> {
  text: string;
  onChange(text: string): void;
}

function FormulaEditor({ schema, text, onChange }: FormulaEditorProps) {
  const { t } = useTranslation('pages/flowForm');
  const { is_translation: isTranslated } = useAppStore(selectTranslation);
  const { options, translate, isLoading, reason } = useChoices(schema, true);
  const editor = useRef<CodeEditorHandle>(null);
  const [search, setSearch] = useState('');
  const fields = useMemo(() => {
    // Both sides are compared as strings, so a translation for the number 7 also fits an option
    // with the value '7'. With translation off the map is empty and the options keep their own
    // labels; an empty translated label falls back in the same way.
    const names = new Map(isTranslated ? translate.map((entry) => [String(entry.value), entry.label]) : []);
    // Only the label is replaced. A field shown as Price with the value price_1 is inserted as
    // price_1 in backticks, so the formula doesn't depend on the language of the list.
    return options.map((option) => ({ ...option, label: names.get(String(option.value)) || option.label }));
  }, [options, translate, isTranslated]);
  // An empty or blank search becomes '', which is part of any label, so the whole list shows.
  const wanted = search.trim().toLowerCase();
  return (
    <div className="yqt-formula">
      <CodeEditor ref={editor} value={text} language="text" minimal height={260} onChange={onChange} />
      <aside>
        <Input.Search
          size="small"
          allowClear
          value={search}
          placeholder={t('searchFields')}
          aria-label={t('searchFields')}
          onChange={({ target }) => setSearch(target.value)}
        />
        {reason && <Alert type="error" title={reason} />}
        <Spin spinning={isLoading}>
          <ul aria-label={t('fields')}>
            {fields
              .filter(({ label }) => label.toLowerCase().includes(wanted))
              .map(({ value, label }) => (
                <li key={String(value)}>
                  <Button type="text" size="small" block onClick={() => editor.current?.insert(`\`${value}\``)}>
                    {label}
                  </Button>
                </li>
              ))}
          </ul>
        </Spin>
      </aside>
    </div>
  );
}
