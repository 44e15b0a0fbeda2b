/*
 * Sets up the general assistant panel for the records of one form. The intent picks the texts and,
 * together with the form, the key of the chat, so entering and auditing keep apart. The form goes
 * along as a resource, while the state of the table is turned into text by a callback when the
 * panel asks for it. Tool results come back through another callback, which reports a change only
 * for a confirmed write.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { BaseAiPanel, type BaseAiPanelProps } from '../../../agent';
import type { Id } from '../../../contracts/widget';
import type { RecordsTableAiContext } from '../table/aiContext';
import { buildFormDataAiContext, type Intent } from './context';
import { isWriteActionSuccess } from './results';

interface FormDataAiPanelProps
  extends Pick<
    BaseAiPanelProps,
    | ('visible' | 'initialConversationId' | 'onConversationIdChange' | 'onClose' | 'style')
    | ('defaultWidth' | 'minResizeWidth' | 'resizable')
  > {
  formId?: Id;
  formName?: string;
  intent?: Intent;
  /** What the table shows now. */
  aiContext?: RecordsTableAiContext;
  /** The assistant has written something, and the server has confirmed it. */
  onDataChanged?(): void;
}

/** Enters or audits the records of a form by conversation. Each message says what the table shows at that moment. */
export function FormDataAiPanel(props: FormDataAiPanelProps) {
  const { formId, formName, intent = 'fill', aiContext, onDataChanged, ...panel } = props;
  const { t } = useTranslation('pages/formRecords');
  // Picks the texts alone: any intent but `audit` gets those for entering, while the chat key and
  // the resource carry the intent as it came.
  const kind = intent === 'audit' ? 'audit' : 'fill';
  const label = t(`assistant.${kind}.label`);
  const name = formName || t('assistant.thisForm');
  // Keeps the same array between renders until one of its parts changes. Without a form id there
  // is nothing to refer to, and the list is empty.
  const resources = useMemo(() => {
    const meta = { usage: 'form_data_management', operation_intent: intent, operation_label: label };
    return formId ? [{ type: 'form' as const, id: formId, name, meta }] : [];
  }, [formId, name, intent, label]);
  return (
    <BaseAiPanel
      {...panel}
      scope="form_data_management"
      clientName="form-data-manager"
      chatScopeKey={`form-data-manager-${formId || 'empty'}-${intent}`}
      resources={resources}
      codeLanguage="json"
      title={t(`assistant.${kind}.title`)}
      placeholder={t(`assistant.${kind}.placeholder`)}
      fileOnlyMessage={t(`assistant.${kind}.filesOnly`)}
      contextBadge={t(`assistant.${kind}.badge`)}
      fileAccept="image/*,.pdf,.xlsx,.xls,.csv,.docx,.txt"
      getCurrentCode={() => buildFormDataAiContext({ formId, formName, intent, label, aiContext })}
      liveResults
      onToolResult={(tool) => isWriteActionSuccess(tool) && onDataChanged?.()}
    />
  );
}
