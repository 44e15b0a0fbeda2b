/*
 * Shows a dialog whose single form makes a connection or changes a stored one. An HTTP API
 * connection is spread over four steps that all stay mounted, while other types get one pane built
 * from their schemas. A record becomes form values through valuesOf, and form values become a
 * draft through payloadOf. Saving, testing and the OAuth start all go through readPayload, which
 * validates the whole form first, and changes to a stored connection then pass through change. The
 * authentication and script parts watch and write the same form, so a mode chosen in one decides
 * what the others show.
 */
import { Button, Form, type FormInstance } from 'antd';
import { type ReactNode, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import { type Join, joinRecords } from '../../../kernel/join';
import type { Say, TextKey } from '../../../locales/texts';
import {
  type ConnectionDraft,
  type ConnectionScope,
  type ConnectionType,
  createExternalConnection,
  type ExternalConnection,
  getExternalConnection,
  type ObjectSchema,
  startExternalConnectionOAuth,
  testExternalConnectionDraft,
  updateExternalConnection,
} from '../../../services/externalConnection';
import { failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { listText } from '../../../shell/core/translations';
import { openOAuth } from '../../../shell/core/windowOps';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { BottomToolbar } from '../../../shell/ui/form/BottomToolbar';
import type { StyledField } from '../../../shell/ui/form/fields';
import { StepBar } from '../../../shell/ui/form/StepBar';
import { StyledDynamicForm } from '../../../shell/ui/form/StyledDynamicForm';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import { CredentialParameterEditor } from './CredentialParameterEditor';
import { type AuthMode, apiKeyCredential, type Credentials, fieldsOfMode, withMode } from './credentials';
import { authenticationFields, basicFields, classifierFields, parameterFields } from './httpFields';
import { buildEditorPayload, type EditorValues, HTTP_API, newEditorValues, savedEditorValues } from './payload';
import { ScriptEditor } from './ScriptEditor';
import { StoredSecrets } from './SecretInput';
import { schemaFields } from './schemaFields';
import { AUTH_SCRIPT_CONFIG, type ScriptType } from './scripts';
import { TestPanel } from './TestPanel';
import './editor.css';

export interface ApplicationEditorProps {
  open: boolean;
  /**
   * Needed for a new connection, whose first values are built from it. While editing it may be
   * absent, and then the record's own connection_type decides the layout.
   */
  type?: ConnectionType;
  /** The connection that is edited, as it was read for that; absent for a new one. */
  editing?: ExternalConnection;
  scope: ConnectionScope;
  /** Reads the list again. */
  onSaved(): unknown;
  onClose(): void;
}

/** Makes or changes a connection to an outside application, by the settings that its type asks for. */
export function ApplicationEditor({ open, onClose, ...editor }: ApplicationEditorProps) {
  const { t } = useTranslation('pages/externalConnections');
  const { editing, type } = editor;
  const title = t(editing ? 'editor.edit' : 'editor.create', { type: type?.name ?? '' });
  // The dialog's own close button lies outside the form and cannot see unsaved changes, so Editor
  // puts its asking version in here. Until its first effect has run, closing goes straight to
  // onClose.
  const leave = useRef(onClose);
  return (
    <BasicModal
      open={open}
      title={title}
      width={type?.key === HTTP_API ? 1000 : 640}
      showFooter={false}
      className="yqt-tab-modal"
      onCancel={() => leave.current()}
    >
      <Editor {...editor} onClose={onClose} leave={leave} />
    </BasicModal>
  );
}

/**
 * The order counts: step is an index into this list, and the first name with a mistake is the step
 * that gets opened. A new name also needs a pane in panels, a branch in stepOf and its
 * translations.
 */
const STEPS = ['basic', 'authentication', 'advanced', 'testing'] as const;

interface EditorProps extends Omit<ApplicationEditorProps, 'open'> {
  /** For the dialog: closes it, after a question when something would be lost. */
  leave: RefObject<() => void>;
}

/** Lives as long as the dialog is open. */
function Editor({ type, editing, scope, onSaved, onClose, leave }: EditorProps) {
  const { t } = useTranslation(['pages/externalConnections', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  // Connections in the user scope can be tested without the feature permission; other scopes need
  // it.
  const canTest = scope === 'user' || hasFeature(PERMISSIONS.m_external_connection.f_external_connection_test);
  const [form] = Form.useForm<EditorValues>();
  // The stored type wins over the prop, so an HTTP connection keeps its wizard even when no type
  // was handed in.
  const isHttp = (editing?.connection_type ?? type?.key) === HTTP_API;
  // Used for the record that was opened and again for the one read during a save, so both go
  // through the same conversion and differ only where the data does. Without a record, type must
  // be present.
  const valuesOf = (record?: ExternalConnection) => {
    const values = record ? savedEditorValues(record, type) : newEditorValues(type!);
    return isHttp ? withMode(values, !record, t) : values;
  };
  // Computed once, so a later render with another editing object does not move the baseline that
  // change and hasChanges compare with.
  const [initial] = useState(() => valuesOf(editing));
  const cancel = useQuestion(form, onClose);
  useLeftForm(form, `connection ${editing?.id ?? type?.key}`);
  // Has no dependency list on purpose: cancel is a new function at each render and knows only that
  // render's unsaved state, so the ref has to be refreshed after each one.
  useEffect(() => {
    leave.current = cancel;
  });
  const [step, setStep] = useState(0);
  const [failed, setFailed] = useState<string[]>([]);
  // A plain type has a single pane, which makes it the last one at once, and the toolbar then
  // offers no next step.
  const isLast = !isHttp || step === STEPS.length - 1;

  const payloadOf = (values: EditorValues) => buildEditorPayload(values, type, scope);
  /** All that the form holds, also of the steps that don't show. Without it the fields tell what is wrong. */
  async function readPayload(): Promise<ConnectionDraft | undefined> {
    // Called without names, this checks the fields of the hidden steps too, which works because
    // their panes stay mounted.
    try {
      await form.validateFields();
    } catch {
      showFirstMistake();
      return undefined;
    }
    // The argument true also brings values that have no input bound to them, such as scripts and
    // the credentials that the user named. Without it they would be missing from the draft.
    return payloadOf(form.getFieldsValue(true));
  }
  // Adds the id of a stored connection to the draft. hasChanges takes it out again, since the
  // baseline it compares with has none.
  const readDraft = async () => {
    const payload = await readPayload();
    return payload && (editing ? { ...payload, connection_id: editing.id } : payload);
  };
  const tell = async (failure: unknown, fallback: TextKey<'pages/externalConnections'>) =>
    void message.error(await failureText(failure, t(fallback)));

  function showFirstMistake(): void {
    // Filtering STEPS rather than the errors keeps the order of the wizard: mistakes in
    // runtime_options and credentials give authentication first, then advanced, and the form opens
    // at authentication.
    const wrong = STEPS.filter((name) =>
      form.getFieldsError().some(({ name: path, errors }) => errors.length > 0 && stepOf(path) === name),
    );
    setFailed(wrong);
    // A plain type has no steps to move to, and with no mistakes found wrong[0] is undefined and
    // the step stays.
    if (isHttp && wrong[0]) setStep(STEPS.indexOf(wrong[0]));
  }

  /** As it was saved last from here. */
  const known = useRef<ConnectionDraft>(undefined);
  /** Gives false when a colleague's work in the connection shall stay. */
  async function change(stored: ExternalConnection, payload: ConnectionDraft): Promise<boolean> {
    // Leaves out scope and connection_type, which are not among the parts that get compared and
    // written. The JSON round trip drops undefined properties, so { a: 1, b: undefined } equals {
    // a: 1 }.
    const partsOf = ({ scope: _scope, connection_type: _type, ...parts }: ConnectionDraft) =>
      JSON.parse(JSON.stringify(parts)) as ConnectionDraft; // as the server gets it
    // Names a setting by its title in the schema, or by its raw key when the schema has no title
    // for it.
    const titlesOf = ({ properties = {} }: Partial<ObjectSchema> = {}) =>
      joinRecords<Json>({ nameOf: (name) => properties[name]?.title || name }) as Join<Json | undefined>;
    // Starts with the revision that was opened and is replaced by each read, so a write made after
    // a read names the revision it was based on.
    let { revision } = stored;
    // What was known, what the form holds now and what the server holds are all passed in the
    // shape that partsOf gives; a value in another shape would look like a change.
    const saved = await saveChanges<ConnectionDraft, ExternalConnection>({
      record: `connection ${stored.id}`,
      known: known.current ?? partsOf(payloadOf(initial)),
      value: partsOf(payload),
      async read() {
        // The whole record is returned for partsOf to convert, while its revision is kept aside
        // for the write.
        const latest = await getExternalConnection(stored.id);
        revision = latest.revision;
        return latest;
      },
      partsOf: (latest) => partsOf(payloadOf(valuesOf(latest))),
      // The revision is looked up when the write runs, not when this object is built, so it sees
      // what read has put there.
      write: (changes) => updateExternalConnection(stored.id, { ...changes, expected_revision: revision }),
      nameOf: { name: t('fields.name'), slug: t('fields.slug'), description: t('fields.description') },
      join: {
        config: titlesOf(type?.config_schema),
        credentials: titlesOf(type?.credential_schema),
        runtime_options: titlesOf(type?.runtime_options_schema),
      },
    });
    // The dialog can stay open after a successful save, for instance when the OAuth start fails
    // afterwards. The next save then has to compare with this state, because initial is out of
    // date by then.
    if (saved) known.current = saved;
    return saved !== undefined;
  }

  const [isSaving, save] = useSingleRun(async () => {
    try {
      // An empty result needs no message here: readPayload has already marked the mistakes.
      const payload = await readPayload();
      if (!payload) return;
      // A new connection has no stored state to compare with and is sent whole. When change gives
      // false, the dialog stays open with the form as it is.
      if (!editing) await createExternalConnection(payload);
      else if (!(await change(editing, payload))) return;
      message.success(t(editing ? 'messages.updated' : 'messages.created'));
      // Closes before the list is read again, so the user does not wait for the list.
      onClose();
      await onSaved();
    } catch (failure) {
      await tell(failure, 'messages.saveFailed');
    }
  });

  const [isTesting, testDraft] = useSingleRun(async () => {
    try {
      // Tests what the form holds now, saved or not. The toolbar of plain types and the test step
      // of the wizard both use this run.
      const draft = await readDraft();
      if (!draft) return;
      const answer = await testExternalConnectionDraft(draft);
      message.success(answer?.message || t('messages.testPassed'));
    } catch (failure) {
      await tell(failure, 'messages.testFailed');
    }
  });

  /** The provider's page works with what is stored, so that comes first. */
  const [isAuthorising, startOAuth] = useSingleRun(async () => {
    try {
      const payload = await readPayload();
      // The button shows only for a stored connection, so editing is present. A mistake in the
      // form or a refused change ends the run before the provider is asked for anything.
      if (!payload || !(await change(editing!, payload))) return;
      // The connection is stored by now, so the list is refreshed without waiting and whether or
      // not the OAuth start succeeds.
      void onSaved();
      const { authorize_url: address } = await startExternalConnectionOAuth(editing!.id);
      if (!/^https?:\/\//i.test(address ?? '')) return void message.error(t('messages.oauthStartFailed'));
      openOAuth(address!);
      onClose();
    } catch (failure) {
      await tell(failure, 'messages.oauthStartFailed');
    }
  });

  async function next(): Promise<void> {
    const name = STEPS[step];
    // Lists the paths of all mounted fields, those without a mistake included, so that the ones of
    // this step can be picked out.
    const own = form.getFieldsError().map(({ name: path }) => path);
    try {
      // Checks this step alone. Required fields of later steps are still empty at this point and
      // would otherwise keep the user from ever moving on.
      await form.validateFields(own.filter((path) => stepOf(path) === name));
      setFailed([]);
      setStep(step + 1);
    } catch {
      setFailed(name ? [name] : []);
      // Scrolling goes to the first field with an error, since it may lie outside the visible part
      // of a long pane.
      const wrong = form.getFieldsError().find(({ errors }) => errors.length > 0);
      if (wrong) form.scrollToField(wrong.name, { block: 'center' });
    }
  }

  // The Record type makes the compiler ask for a pane for each step. hasChanges compares JSON
  // texts, which works because both drafts come from payloadOf and list their keys in the same
  // order. hasToken is read without a watch of its own and stays current because useQuestion
  // renders Editor again when a form value changes.
  const panels: Record<(typeof STEPS)[number], ReactNode> = {
    basic: <Fields form={form} fields={basicFields(t)} />,
    authentication: <Authentication form={form} editing={editing} />,
    advanced: <Advanced form={form} type={type} editing={editing} />,
    testing: canTest ? (
      <TestPanel
        editing={editing}
        readDraft={readDraft}
        hasChanges={({ connection_id: _id, ...draft }: ConnectionDraft & { connection_id?: unknown }) =>
          JSON.stringify(draft) !== JSON.stringify(payloadOf(initial))
        }
        hasToken={form.getFieldValue(['config', 'auth', 'mode']) === 'dynamic_token'}
        onTest={testDraft}
        onTested={() => void onSaved()}
      />
    ) : (
      <p>{t('httpApi.noTests')}</p>
    ),
  };

  // The masks go down by context, because the secret inputs are created deep inside generated
  // fields and rows that don't pass them on.
  return (
    <StoredSecrets value={secretsOf(editing, isHttp)}>
      <Form
        form={form}
        initialValues={initial}
        className="yqt-tab-form"
        onValuesChange={({ config }: Partial<EditorValues>) => {
          // Only the changed part arrives here, so typing a name leaves config undefined. The
          // values that changeMode sets do not fire this handler again, so there is no loop.
          if ((config?.auth as Json | undefined)?.mode !== undefined) changeMode(form, !editing, t);
        }}
      >
        <HeldFields isHeld={isSaving || isAuthorising}>
          {isHttp && (
            <StepBar
              steps={STEPS.map((key) => ({ key, title: t(`httpApi.steps.${key}`) }))}
              current={step}
              failed={failed}
              onChange={(key) => setStep(STEPS.indexOf(key as (typeof STEPS)[number]))}
            />
          )}
          <div className="yqt-tab-content" data-single={!isHttp || undefined}>
            {isHttp ? (
              // All of them take part in the form, whichever shows.
              STEPS.map((name, place) => (
                <div key={name} className="yqt-tab-pane" hidden={place !== step}>
                  <p className="yqt-connection-note">{t(`httpApi.stepDescriptions.${name}`)}</p>
                  {panels[name]}
                </div>
              ))
            ) : (
              <div className="yqt-tab-pane">
                <Fields form={form} fields={plainFields(type, t)} />
              </div>
            )}
          </div>
        </HeldFields>
        <BottomToolbar
          loading={isSaving}
          okText={t('common:baocun')}
          showPrev={isHttp && step > 0}
          showNext={!isLast}
          extraContent={
            !isHttp && (
              <>
                {canTest && (
                  <Button loading={isTesting} onClick={() => void testDraft()}>
                    {t('actions.test')}
                  </Button>
                )}
                {editing && type?.oauth && (
                  <Button loading={isAuthorising} onClick={() => void startOAuth()}>
                    {t('actions.authorise')}
                  </Button>
                )}
              </>
            )
          }
          onCancel={cancel}
          onPrev={() => setStep(step - 1)}
          onNext={() => void next()}
          onOk={() => void save()}
        />
      </Form>
    </StoredSecrets>
  );
}

/** Closes the editor. Scripts and secrets are much work: whoever has changed something is asked first. */
function useQuestion(form: FormInstance<EditorValues>, onClose: () => void): () => void {
  // Compares texts instead of objects, so a letter typed into a filled name and deleted again
  // counts as no change. With preserve, values without an input count too, such as scripts.
  const text = JSON.stringify(Form.useWatch((values) => values, { form, preserve: true }));
  const [first, setFirst] = useState<string>();
  // The starting text is taken after mounting, when the fields have joined the form. Until then
  // first is undefined and nothing counts as changed.
  useEffect(() => setFirst(JSON.stringify(form.getFieldsValue(true))), [form]);
  const { leave } = useUnsavedChanges(first !== undefined && text !== undefined && text !== first);
  return () => void leave(onClose);
}

const Fields = ({ form, fields }: { form: FormInstance; fields: StyledField[] }) => (
  <StyledDynamicForm form={form} fields={fields} layout="vertical" />
);

/** The step on which a field of the wizard stands. */
function stepOf(path: readonly (string | number)[]): (typeof STEPS)[number] {
  // For example, config, auth, mode belongs to authentication; config, auth, request_parameters to
  // advanced; config, base_url and the plain name to basic.
  const [part, name, section] = path;
  // Credentials and their definitions lie in different parts of the values but are edited in one
  // pane. This has to come before the test for config, which would send credentials to basic.
  if (part === 'credentials' || name === 'credential_fields') return 'authentication';
  if (part === 'runtime_options') return 'advanced';
  if (part !== 'config' || name === 'base_url') return 'basic';
  // A path that ends at auth has no section; it becomes the text undefined, matches nothing here
  // and counts as advanced.
  const isOfMode = ['mode', 'placement', 'token_placement', 'token_provider'].includes(String(section));
  return name === 'auth' && isOfMode ? 'authentication' : 'advanced';
}

function secretsOf(editing: ExternalConnection | undefined, isHttp: boolean): Json {
  // HTTP connections keep their masks one level deeper, under values; other types have them at the
  // top. A new connection gives an empty record, so no input shows a mask.
  const masked = editing?.masked_credentials ?? {};
  return isHttp ? ((masked.values ?? {}) as Json) : masked;
}

function plainFields(type: ConnectionType | undefined, t: Say<'pages/externalConnections'>): StyledField[] {
  // Of the basic fields only those with a plain name are kept. Nested ones, whose name is a path,
  // are left out, because here the type's schemas describe what lies in config.
  return [
    ...basicFields(t).filter(({ name }) => !Array.isArray(name)),
    ...schemaFields('config', type?.config_schema, t),
    ...schemaFields('credentials', type?.credential_schema, t),
    ...schemaFields('runtime_options', type?.runtime_options_schema, t),
  ];
}

function changeMode(form: FormInstance<EditorValues>, isNew: boolean, t: Say<'pages/externalConnections'>): void {
  // Reads everything, bound to an input or not, so that withMode starts from the credentials and
  // scripts as they are.
  const { config, credentials } = withMode(form.getFieldsValue(true), isNew, t);
  // Each part is replaced as a whole. setFieldsValue would merge instead and leave behind the keys
  // that the new mode no longer has.
  form.setFieldValue(['config', 'auth'], config.auth);
  form.setFieldValue(['config', 'credential_fields'], config.credential_fields);
  form.setFieldValue(['credentials', 'values'], credentials.values);
}

interface PartProps {
  form: FormInstance<EditorValues>;
  editing?: ExternalConnection;
}

function Authentication({ form, editing }: PartProps) {
  const { t } = useTranslation('pages/externalConnections');
  const auth = useAuth(form);
  const fields = Form.useWatch<Credentials['fields']>(['config', 'credential_fields'], { form, preserve: true }) ?? [];
  // The rows write this path with setFieldValue; preserve lets the watch see entries that have no
  // form field of their own.
  const values = Form.useWatch<Json>(['credentials', 'values'], { form, preserve: true }) ?? {};
  // A connection without a mode counts as none.
  const mode = String(auth.mode ?? 'none') as AuthMode;
  const apiKey = apiKeyCredential(auth.placement);
  // Keys that the mode brings along, none if it has no fields. They are left out of the rows and
  // of the check below, as they have inputs of their own.
  const managed = (fieldsOfMode(mode, t, apiKey) ?? []).map(({ key }) => key);
  /** A stored secret whose key was changed is asked for again. */
  async function needsValues(_rule: unknown, all: Credentials['fields'] = []): Promise<void> {
    // Read from the form when the check runs, because one edit in the rows changes the definitions
    // and the values by two separate paths.
    const stored: Json = form.getFieldValue(['credentials', 'values']) ?? {};
    // Values are kept under the trimmed key, so a row whose key is "token " is satisfied by the
    // value stored for "token".
    const missing = all.filter(({ key, required }) => required && !managed.includes(key) && !stored[key.trim()]);
    // A required row that still has no key is listed under the general word for a key.
    const names = listText(missing.map(({ key }) => key || t('credentials.key')));
    if (missing.length) throw new Error(t('required.credentials', { names }));
  }
  // Undefined for a new connection. Its mode then differs from the stored one in any case, so
  // isPlaced is true from the start.
  const stored = editing?.config.auth as Json | undefined;
  // A saved connection may send its token in a way of its own; whoever turns to tokens now says where they go.
  const isPlaced = Boolean(auth.token_placement) || mode !== stored?.mode;
  const shown = useMemo(() => authenticationFields(mode, apiKey, isPlaced, t), [mode, apiKey, isPlaced, t]);
  return (
    <>
      <Fields form={form} fields={shown} />
      <h4>{t('credentials.title')}</h4>
      <Form.Item
        name={['config', 'credential_fields']}
        getValueFromEvent={(credentials: Credentials) => credentials.fields}
        rules={[{ validator: needsValues }]}
      >
        <CredentialParameterEditor
          credentials={{ fields, values }}
          managed={managed}
          onChange={(credentials) => form.setFieldValue(['credentials', 'values'], credentials.values)}
        />
      </Form.Item>
      {mode === 'dynamic_token' && <Script type="token" {...{ form, editing }} />}
    </>
  );
}

function Advanced({ form, type, editing }: PartProps & { type?: ConnectionType }) {
  const { t } = useTranslation('pages/externalConnections');
  const auth = useAuth(form);
  // Looks up the section of auth in which this kind of script lives. A missing section gives
  // undefined, and the script editor does not show.
  const modeOf = (script: ScriptType) => (auth[AUTH_SCRIPT_CONFIG[script].field] as Json | undefined)?.mode;
  return (
    <>
      <Fields form={form} fields={useMemo(() => parameterFields(type, t), [type, t])} />
      {modeOf('sign') === 'script' && <Script type="sign" {...{ form, editing }} />}
      <Fields form={form} fields={classifierFields(modeOf('classify'), t)} />
      {modeOf('classify') === 'script' && <Script type="classify" {...{ form, editing }} />}
    </>
  );
}

/**
 * Gives the whole section, including scripts that have no form field. The script editors write it
 * back whole, so a part missing here would be lost with the next edit.
 */
const useAuth = (form: FormInstance<EditorValues>) =>
  Form.useWatch<Json>(['config', 'auth'], { form, preserve: true }) ?? {};

function Script({ type, form, editing }: PartProps & { type: ScriptType }) {
  const auth = useAuth(form);
  return (
    <ScriptEditor
      type={type}
      auth={auth}
      connectionId={editing?.id}
      onChange={(changed) => form.setFieldValue(['config', 'auth'], changed)}
      getContext={() => {
        // Read when the context is asked for, so unsaved edits of the name and address are
        // included.
        const { name, config } = form.getFieldsValue(true) as EditorValues;
        // The parameters are taken out of the rest first; otherwise the spread below would carry
        // their values along.
        const { request_parameters: parameters, ...rest } = auth;
        const fields = (config.credential_fields ?? []) as Credentials['fields'];
        return {
          script_type: type,
          connection_name: name,
          base_url: config.base_url,
          // Names alone: a parameter may hold a secret too.
          auth: { ...rest, request_parameters: namesOf(parameters) },
          credential_fields: fields.map(({ key, label, secret }) => ({ key, label, secret })),
        };
      }}
    />
  );
}

/**
 * { location: 'header', name: 'X-Key', value: 'abc' } becomes { location: 'header', name: 'X-Key'
 * }. Anything but a list gives an empty list.
 */
const namesOf = (parameters: unknown) =>
  Array.isArray(parameters) ? parameters.map(({ location, name }: Json) => ({ location, name })) : [];
