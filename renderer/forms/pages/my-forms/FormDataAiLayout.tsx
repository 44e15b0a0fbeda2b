/*
 * Puts one form's table of records beside an assistant panel that opens on request. The table
 * reports its context upwards; from here it goes to the panel as a prop and into a ref, so that
 * data changed through the panel can refresh the table in place at that moment. The panel appears
 * once the table has asked for an intent and the saved form has loaded. Conversation ids are kept
 * per intent, in state and in storage.
 */
import { useCallback, useRef, useState } from 'react';
import { PERMISSIONS } from '../../../contracts/permissions';
import type { Id } from '../../../contracts/widget';
import type { SavedForm } from '../../../services/form';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import type { Intent } from '../../data/assistant/context';
import {
  getStoredFormDataAiConversationId,
  setStoredFormDataAiConversationId,
} from '../../data/assistant/conversationIds';
import { FormDataAiPanel } from '../../data/assistant/FormDataAiPanel';
import { readSchema } from '../../data/linkedForm';
import type { RecordsTableAiContext } from '../../data/table/aiContext';
import { RenderTable, type RenderTableProps } from '../../data/table/RenderTable';
import './myForms.css';

interface FormDataProps extends Pick<RenderTableProps, 'onAiContextChange' | 'onOpenAiAssistant'> {
  selectId?: Id;
  /** Another number makes a fresh table. */
  refreshToken?: number;
}

/** The records of one form. */
function FormData({ selectId, refreshToken = 0, ...table }: FormDataProps) {
  const { hasFeature } = useFeaturePermission();
  const { f_form_import, f_form_export } = PERMISSIONS.m_form;
  const rights = { import: f_form_import, export: f_form_export } as const;
  // The table is told what to leave out, not what is allowed: a user who may import but not export
  // gives ['export'].
  const withheld = (['import', 'export'] as const).filter((action) => !hasFeature(rights[action]));
  // The key joins form and token: form 7 with token 1 gives '7-1', and a change of either mounts a
  // new table.
  return (
    <SharedDataProvider>
      <RenderTable
        key={`${selectId || 'empty'}-${refreshToken}`}
        form_id={selectId}
        enablePermission={false}
        withheld={withheld}
        sortScope="enterprise"
        defaultRowHeightMode="standard"
        {...table}
      />
    </SharedDataProvider>
  );
}

interface FormDataAiLayoutProps {
  selectedReportId: Id;
  tableData?: SavedForm;
  formRefreshToken: number;
}

const PANEL_STYLE = { height: '100%', borderLeft: '1px solid var(--ant-qn-color-border-secondary)' };

/** The records of the selected form, with the assistant that enters or audits them beside them. */
export function FormDataAiLayout({ selectedReportId, tableData, formRefreshToken }: FormDataAiLayoutProps) {
  const [intent, setIntent] = useState<Intent>();
  const [isVisible, setVisible] = useState(false);
  const [conversations, setConversations] = useState<Partial<Record<Intent, string>>>({});
  // Each message asks for it; the panel needn't be drawn again with every change of the table.
  const [context, setContext] = useState<RecordsTableAiContext>();
  // Written at each render, so that a callback made earlier still reaches the context reported
  // last, even after the key has replaced the table.
  const latest = useRef(context);
  latest.current = context;

  // Closing the panel hides it but leaves the intent, so the panel stays mounted and the same
  // intent shows it again. Another intent changes its key and mounts a new one.
  const open = useCallback((wanted: Intent) => {
    setIntent(wanted);
    setVisible(true);
  }, []);
  // The update works on the known ids, so an id for one intent doesn't drop that of the other. On
  // mounting, the panel takes the id from state first and the stored one if state has none.
  const keep = (wanted: Intent, id: string) => {
    setConversations((known) => ({ ...known, [wanted]: id }));
    setStoredFormDataAiConversationId(selectedReportId, id, wanted);
  };

  return (
    <div className="yqt-form-data">
      <div>
        <FormData
          selectId={selectedReportId}
          refreshToken={formRefreshToken}
          onAiContextChange={setContext}
          onOpenAiAssistant={open}
        />
      </div>
      {intent && tableData && (
        <FormDataAiPanel
          key={intent}
          visible={isVisible}
          formId={selectedReportId}
          formName={tableData.name}
          intent={intent}
          aiContext={context}
          initialConversationId={
            conversations[intent] ??
            getStoredFormDataAiConversationId(selectedReportId, readSchema(tableData.config), intent)
          }
          onConversationIdChange={(id) => keep(intent, id)}
          onDataChanged={() => void latest.current?.refresh()}
          onClose={() => setVisible(false)}
          defaultWidth={420}
          minResizeWidth={320}
          resizable
          style={PANEL_STYLE}
        />
      )}
    </div>
  );
}
