/*
 * Edits a field's whole option list as one text in a dialog. Opening prints the present options
 * into a draft, which holds the text together with the mode that it has to be parsed in. OK parses
 * the draft and hands the result to `onApply` before closing; switching the mode parses it in the
 * old mode and prints it in the new one.
 */
import { Segmented } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { feedback } from '../../../shell/core/feedback';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { LazyCodeEditor } from '../LazyCodeEditor';
import { type BatchMode, type Option, parseBatch, printBatch } from './options';

interface BatchOptionEditorProps {
  open: boolean;
  options: readonly Option[];
  onClose(): void;
  /** They take the place of the present ones. */
  onApply(options: Option[]): void;
}

/** All options of a field at once, one a line or as JSON. */
export function BatchOptionEditor({ open, options, onClose, onApply }: BatchOptionEditorProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [draft, setDraft] = useState<{ text: string; mode: BatchMode }>({ text: '', mode: 'same' });
  const [wasOpen, setWasOpen] = useState(false);
  // Setting state while rendering fills the draft before the dialog shows. It happens once per
  // opening, so later changes of `options` don't overwrite what is being typed.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setDraft(printBatch(options));
  }
  function apply() {
    // A blank text closes without applying, so the options stay. The JSON text `[]` does parse,
    // and empties the list.
    if (!draft.text.trim()) return onClose();
    const parsed = parseBatch(draft.text, draft.mode);
    // A string is the key of a message; the dialog stays open with the draft as it was.
    if (typeof parsed === 'string') {
      feedback?.message[parsed === 'setting.batch_empty' ? 'warning' : 'error'](t(parsed));
      return;
    }
    onApply(parsed);
    onClose();
  }
  function setMode(mode: BatchMode) {
    const present = parseBatch(draft.text, draft.mode);
    // What was typed goes on in the other form, where it can.
    const asLines = () => (present as Option[]).map(({ label }) => label).join('\n');
    // Lines carry labels only: `{label: "Yes", value: 1}` turns into `Yes`, which later parses
    // with the value `"Yes"`. A text that can't be parsed is kept as typed.
    const text = typeof present === 'string' ? '' : mode === 'same' ? asLines() : JSON.stringify(present, null, 2);
    setDraft({ mode, text: text || draft.text });
  }
  return (
    <BasicModal open={open} title={t('setting.batch_title')} width={640} onOk={apply} onCancel={onClose}>
      <Segmented<BatchMode>
        value={draft.mode}
        options={[
          { value: 'same', label: t('setting.batch_lines') },
          { value: 'json', label: 'JSON' },
        ]}
        onChange={setMode}
      />
      <LazyCodeEditor
        language={draft.mode === 'json' ? 'json' : 'text'}
        height={320}
        style={{ marginTop: 12 }}
        value={draft.text}
        onChange={(text) => setDraft({ ...draft, text })}
      />
    </BasicModal>
  );
}
