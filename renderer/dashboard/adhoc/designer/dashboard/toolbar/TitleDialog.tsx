/*
 * Edits the title text of one widget in a small modal. The title is turned into an editor state
 * when the dialog opens, typing changes only that state, and saving hands the caller a new
 * container to store.
 */
import { Input } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChartOptionV2, ContainerSettings } from '../../../../../contracts/widget';
import { feedback } from '../../../../../shell/core/feedback';
import { BasicModal } from '../../../../../shell/ui/dialog/BasicModal';
import { widgetName } from '../../../filters/targets';
import { editTitleOf, storeTitle } from '../../../titles/editorState';

/**
 * In characters. The input enforces it while typing; `save` does not check it again.
 */
const LONGEST = 100;

interface TitleDialogProps {
  chart: ChartOptionV2;
  onClose(): void;
  onSave(container: ContainerSettings): void;
}

/** Names a widget on the dashboard. Fields and looks in the title stay until its text is changed. */
export function TitleDialog({ chart, onClose, onSave }: TitleDialogProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const [editor, setEditor] = useState(() => editTitleOf(chart, widgetName(chart)));
  const save = () => {
    // Trimming serves the test alone: a title of blanks is refused and the dialog stays open,
    // while " Sales " is passed on as typed.
    if (editor.value.trim()) onSave(storeTitle(chart.container, editor));
    else feedback?.message.warning(t('emptyTitle'));
  };
  return (
    <BasicModal open title={t('editTitle')} onCancel={onClose} onOk={save}>
      <Input
        autoFocus
        maxLength={LONGEST}
        aria-label={t('title')}
        value={editor.value}
        onChange={({ target }) => setEditor({ ...editor, value: target.value, richText: '' })}
        onPressEnter={save}
      />
    </BasicModal>
  );
}
