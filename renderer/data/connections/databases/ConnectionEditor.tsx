/*
 * Creates or edits a database connection in a modal form and can test the entered values before
 * they are saved. Form values pass through `saveRequest` or `testRequest` on their way to the
 * service. A new connection is sent whole, whereas an edit goes through `saveChanges`, which gets
 * the known state, the wanted one, and ways to read and write the record. `onSaved` runs after a
 * successful save and is awaited before the form's handler returns.
 */
import { Button, Form } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import {
  createConnection,
  type DatabaseConnection,
  getConnection,
  testConnection,
  updateConnection,
} from '../../../services/datasource';
import { failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { connectionFields } from './fields';
import { type ConnectionForm, connectionParts, formOf, saveRequest, testRequest } from './request';

interface ConnectionEditorProps {
  open: boolean;
  /** The connection that is edited; absent for a new one. */
  stored?: DatabaseConnection;
  softwares: string[];
  onSaved(): unknown;
  onCancel(): void;
}

/**
 * A constant outside the component, so the form data keeps its identity between renders.
 */
const NEW_CONNECTION: ConnectionForm = { ds_type: 1, odbc_cus_config: false };

export function ConnectionEditor({ open, stored, softwares, onSaved, onCancel }: ConnectionEditorProps) {
  const { t } = useTranslation(['pages/dataConnection', 'common']);
  const message = useMessage();
  const fields = useMemo(() => connectionFields({ t, stored, softwares }), [t, stored, softwares]);
  // Memoised for the same reason: a new object on each render could look to the form like new
  // data.
  const formData = useMemo(() => (stored ? formOf(stored) : NEW_CONNECTION), [stored]);

  async function change({ id }: DatabaseConnection, form: ConnectionForm): Promise<boolean> {
    // Takes a stored connection through the same conversions as the form, so that both sides have
    // the same shape and differ only where a value does.
    const partsOf = (one: DatabaseConnection) => connectionParts(saveRequest(formOf(one), one));
    const saved = await saveChanges({
      record: `database ${id}`,
      known: partsOf(stored!),
      value: connectionParts(saveRequest(form, stored)),
      // Fetches the connection as the service has it now, which may differ from `stored`.
      read: () => getConnection(id),
      partsOf,
      // `place` groups fields that belong together and are named as one; here they are spread back
      // to the top level that the request expects.
      write: ({ place, ...changes }) => updateConnection(id, { ...changes, ...place }),
      nameOf: {
        name: t('fields.name'),
        note: t('fields.note'),
        soft_version: t('fields.software'),
        place: t('fields.host'),
      },
    });
    // Undefined means that nothing was saved; `save` then ends without a success message or
    // `onSaved`.
    return saved !== undefined;
  }

  // Resolves to true only after a save. A rejected request is not caught here and passes on to the
  // modal.
  async function save(form: ConnectionForm): Promise<boolean> {
    if (!stored) await createConnection(saveRequest(form));
    else if (!(await change(stored, form))) return false;
    message.success(t(stored ? 'common:gengxinchenggong' : 'common:chuangjianchenggong'));
    await onSaved();
    return true;
  }

  const { hasFeature } = useFeaturePermission();
  return (
    <FormModal<ConnectionForm>
      open={open}
      title={t(stored ? 'editConnection' : 'newConnection')}
      width={600}
      fields={fields}
      formData={formData}
      extraContent={hasFeature(PERMISSIONS.m_connection.f_connection_test) && <TestButton stored={stored} />}
      onOk={save}
      onCancel={onCancel}
    />
  );
}

/** Tries what stands in the form, before it is saved. */
function TestButton({ stored }: Pick<ConnectionEditorProps, 'stored'>) {
  const { t } = useTranslation('pages/dataConnection');
  const message = useMessage();
  // Takes the form from the context, so this button works only when rendered inside the modal's
  // form.
  const form = Form.useFormInstance<ConnectionForm>();
  const [busy, test] = useSingleRun(async () => {
    try {
      // Rejects when a field is invalid, and then no request is sent.
      await form.validateFields();
    } catch {
      return; // the fields show their mistakes
    }
    try {
      // `true` returns the whole store, including values without a visible field, which plain
      // `getFieldsValue()` would leave out. `stored` is passed along as the saved state behind the
      // form; it is absent for a new connection.
      await testConnection(testRequest(form.getFieldsValue(true), stored));
      message.success(t('lianjieceshichenggong'));
    } catch (failure) {
      message.error(await failureText(failure, t('lianjieceshishibai')));
    }
  });
  return (
    <Button loading={busy} onClick={() => void test()}>
      {t('test')}
    </Button>
  );
}
