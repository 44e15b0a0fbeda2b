import { type CSSProperties, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { BaseAiPanel } from '../../agent';
import type { FormSchema } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import { extractFormPreview, unwrapFormSchema } from './proposals';

interface FormAiPanelProps {
  visible: boolean;
  formId?: Id;
  formName?: string;
  /** The edited form's record, which may name the conversation to go on with. */
  editData?: { ai_conversation_id?: unknown } | null;
  /** Gets the form that an answer proposes once, however often the answer repeats it. */
  onSchemaGenerated?(schema: FormSchema): void;
  onConversationIdChange?(conversationId: string): void;
  /** What the assistant is told about the form with each message. */
  getContextSummary?(): string;
  onClose?(): void;
  style?: CSSProperties;
}

/** The assistant of the form designer, which makes forms from words, pictures and tables. */
export function FormAiPanel({ formId, formName, onSchemaGenerated, getContextSummary, ...panel }: FormAiPanelProps) {
  const { t } = useTranslation('pages/formDesigner');
  const last = useRef<string>(undefined);
  function propose(schema: FormSchema | undefined) {
    if (!schema || !onSchemaGenerated) return;
    const signature = JSON.stringify(schema);
    if (signature === last.current) return;
    last.current = signature;
    onSchemaGenerated(schema);
  }
  return (
    <BaseAiPanel
      {...panel}
      title={t('assistant.title')}
      placeholder={t('assistant.placeholder')}
      scope="form_editor"
      chatScopeKey={`form-editor-${formId || 'empty'}`}
      resources={formId ? [{ type: 'form', id: formId, name: formName || t('assistant.thisForm') }] : []}
      codeLanguage="json"
      liveResults
      getCurrentCode={() => {
        last.current = undefined; // after an undo the same answer to another message counts again
        return getContextSummary?.();
      }}
      fileAccept="image/*,.xlsx,.xls,.csv"
      fileOnlyMessage={t('assistant.filesOnly')}
      onToolResult={(tool) => propose(extractFormPreview(tool))}
      onCodeGenerated={(code) => propose(unwrapFormSchema(code))}
    />
  );
}
