/*
 * Edits a provider and its models in a drawer, for a new provider as well as a stored one. The
 * provider's fields live in the antd form and the models in separate state, and the two are joined
 * into one payload on saving. A new provider is created directly, while a stored one goes through
 * saveChanges, which compares it with what the server holds now. Models can also be fetched from
 * the provider's address and are added to the rows on screen, to be stored with the next save.
 */
import { CloudDownloadOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Switch } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import type { LLMProvider, LLMProviderValues } from '../../../services/agent/models';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import { EditorDrawer } from '../../parts/EditorDrawer';
import { isFilledIn } from '../../parts/isFilledIn';
import { SecretInput } from '../../parts/SecretInput';
import { useTold } from '../../parts/useTold';
import {
  API_PROTOCOLS,
  joinModels,
  type ModelRow,
  needsNewKey,
  newModelsOf,
  newProvider,
  newRow,
  type ProviderForm,
  providerForm,
  providerPayload,
  rowsOf,
} from '../modelRows';
import { ModelRows } from './ModelRows';
import { ACCESS_MODES, accessModeText, choicesOf, PROVIDER_TYPES, protocolText, providerTypeText } from './texts';

interface ProviderEditorProps {
  open: boolean;
  /** Absent for a new one. */
  provider?: LLMProvider;
  /**
   * Called after onClose, and only when something was saved.
   */
  onSaved(): unknown;
  onClose(): void;
}

/** Gives false when a colleague's work in the provider shall stay. */
async function changeProvider(
  known: LLMProvider,
  value: LLMProviderValues,
  t: Say<['pages/aiModuleManage', 'common']>,
) {
  // Puts a provider through the same steps as the form does on saving. The known, latest and
  // edited values then have the same shape, and a difference between them is a real change and not
  // one of format.
  const valuesOf = (provider: LLMProvider) => providerPayload(providerForm(provider), rowsOf(provider));
  // Filled by read and used by write, so that deletions are worked out from the models last read
  // and not from those the editor opened with.
  let stored: LLMProvider['models'];
  const saved = await saveChanges({
    record: `provider ${known.id}`,
    known: valuesOf(known),
    value,
    async read() {
      const latest = await quietAgentApi.getLLMProvider(known.id);
      stored = latest.models;
      return latest;
    },
    partsOf: valuesOf,
    // When models is absent, neither the models nor any deletions are sent, and the stored ones
    // are left out of the update altogether.
    write({ models, ...changes }) {
      const isLeft = (id: unknown) => models?.some((model) => model.id === id);
      // Names the stored models that are missing from the list to be written. With 1, 2 and 3
      // stored and a list of 1, 3 and one without an id, this gives [2]. A stored model without an
      // id can't be named and is passed over.
      const deleted_model_ids = (stored ?? []).flatMap(({ id }) => (id === undefined || isLeft(id) ? [] : [id]));
      return quietAgentApi.partialUpdateLLMProvider(known.id, {
        ...changes,
        ...(models && { models, deleted_model_ids }),
      });
    },
    nameOf: {
      name: t('columns.name'),
      provider_type: t('columns.type'),
      is_active: t('columns.active'),
      base_url: 'API Base URL',
      access_mode: t('fields.accessMode'),
      default_api_protocol: t('fields.protocol'),
    },
    join: { models: joinModels },
  });
  // An undefined result means that nothing was saved, and the caller keeps the drawer open.
  return saved !== undefined;
}

/** A model provider with its models. */
export function ProviderEditor({ open, provider, onSaved, onClose }: ProviderEditorProps) {
  const { t } = useTranslation(['pages/aiModuleManage', 'common']);
  const message = useMessage();
  const told = useTold();
  const [form] = Form.useForm<ProviderForm>();
  const [rows, setRows] = useState<ModelRow[]>([]);
  const [isChanged, setChanged] = useState(false);
  // Set by the first attempt to save, so that unnamed rows aren't marked while the user is still
  // filling them in.
  const [isTried, setTried] = useState(false);
  const type = Form.useWatch('provider_type', form);
  const address = Form.useWatch('base_url', form);
  // Worked out again as the address is typed, since useWatch renders anew on each change. It
  // decides on the key's rule, its hint and whether the input may show a key as stored.
  const mustEnterKey = needsNewKey(provider, address);
  // Lets a fetch that is still running see the present state: its closure holds the rows and the
  // opening from when it began.
  const latest = useRef({ opening: 0, rows });
  latest.current.rows = rows;

  // Starts the editor afresh whenever it opens or gets another provider. The count goes up before
  // the check on open, so closing the drawer also makes a running fetch out of date.
  useEffect(() => {
    latest.current.opening += 1; // models on their way belong to the editor before
    if (!open) return;
    // setFieldsValue merges into what is there, so without the reset an entry from the provider
    // before could remain.
    form.resetFields();
    form.setFieldsValue(provider ? providerForm(provider) : newProvider);
    setRows(provider ? rowsOf(provider) : [newRow(true)]);
    setChanged(false);
    setTried(false);
  }, [open, provider, form]);
  // Passes false while the drawer is closed. New providers share the one name ending in "new", and
  // stored ones are told apart by id.
  useLeftForm(form, open && `provider ${provider?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });

  // The rows are outside the antd form, so onValuesChange doesn't notice them and the change must
  // be marked here.
  function changeRows(next: ModelRow[]): void {
    setRows(next);
    setChanged(true);
  }

  const [isFetching, fetchModels] = useSingleRun(async () => {
    // With true, antd gives everything in the form's store and not just the fields that are
    // registered.
    const { base_url = '', provider_type = 'openai_compatible', api_key = '' } = form.getFieldsValue(true);
    if (!base_url.trim()) return void message.warning(`${t('common:qingshuru')} API Base URL`);
    // Checks the key's field alone: a name isn't needed for fetching and shouldn't be complained
    // about yet.
    if (mustEnterKey && !api_key.trim()) return void (await isFilledIn(form, ['api_key']));
    // Must be read before the request, to be compared with the count afterwards.
    const { opening } = latest.current;
    await told(async () => {
      const { models = [] } = await quietAgentApi.fetchLLMProviderModels({
        base_url: base_url.trim(),
        provider_type,
        api_key: api_key.trim(),
        ...(provider && { provider_id: provider.id }),
      });
      // If the drawer was closed or reopened meanwhile, say from opening 3 to 4, the answer is
      // dropped and doesn't end up in another provider's rows.
      if (opening !== latest.current.opening) return;
      if (!models.length) return void message.warning(t('wumoxing'));
      const { rows: shown } = latest.current; // the user may have gone on meanwhile
      const added = newModelsOf(shown, models);
      if (!added.length) return void message.info(t('nothingNew'));
      // Rows with neither an id nor a name are blank and make way for the fetched ones. A stored
      // row stays even if its name has been emptied, because leaving it out would delete the model
      // on saving.
      changeRows([...shown.filter((row) => row.id !== undefined || row.model_name), ...added]);
      message.success(t('fetched', { count: added.length })); // not awaited: it ends when the text goes
    });
  });

  const [isSaving, save] = useSingleRun(async () => {
    setTried(true);
    if (!(await isFilledIn(form))) return;
    // A name of spaces alone counts as missing. The rows need their own checks, as the form's
    // rules don't reach them.
    if (rows.some(({ model_name }) => !model_name.trim())) return void message.error(t('modelNameRequired'));
    // Number.isNaN doesn't convert, so texts and empty fields pass and only an actual NaN stops
    // the save.
    if (rows.some((row) => Object.values(row).some(Number.isNaN))) return void message.error(t('common:notNumber'));
    const payload = providerPayload(form.getFieldsValue(true), rows);
    // A falsy result, such as the false from changeProvider, leaves the drawer open with the
    // user's entries in it.
    const isSaved = await told(
      () => (provider ? changeProvider(provider, payload, t) : quietAgentApi.createLLMProvider(payload)),
      { success: t('common:baocunchenggong'), failure: t('common:caozuoshibai') },
    );
    if (!isSaved) return;
    // Comes before closing, so that the drawer is no longer told of unsaved changes once they are
    // stored.
    setChanged(false);
    onClose();
    await onSaved();
  });

  return (
    <EditorDrawer
      open={open}
      title={t(provider ? 'editProvider' : 'newProvider')}
      size={920}
      isChanged={isChanged}
      isSaving={isSaving}
      onSave={save}
      onClose={onClose}
    >
      <Form form={form} layout="vertical" onValuesChange={() => setChanged(true)}>
        <div className="yqt-admin-columns">
          <Form.Item
            name="name"
            label={t('columns.name')}
            rules={[{ required: true, whitespace: true, message: t('nameRequired') }]}
          >
            <Input maxLength={60} autoFocus />
          </Form.Item>
          <Form.Item name="provider_type" label={t('columns.type')}>
            <Select options={choicesOf(PROVIDER_TYPES, provider?.provider_type, providerTypeText, t)} />
          </Form.Item>
          <Form.Item name="is_active" label={t('columns.active')} valuePropName="checked">
            <Switch />
          </Form.Item>
          <Form.Item
            className="yqt-admin-wide"
            name="base_url"
            label="API Base URL"
            rules={[
              { required: true, whitespace: true, message: t('addressRequired') },
              { pattern: /^\s*https?:\/\/[^\s/]+/i, message: t('addressWrong') },
            ]}
          >
            <Input placeholder="https://…/v1" />
          </Form.Item>
          <Form.Item
            className="yqt-admin-wide"
            name="api_key"
            label="API Key"
            extra={mustEnterKey ? t('keyForNewAddress') : undefined}
            rules={[{ required: mustEnterKey, whitespace: true, message: t('keyRequired') }]}
          >
            <SecretInput isStored={Boolean(provider?.has_api_key) && !mustEnterKey} />
          </Form.Item>
          <Form.Item name="access_mode" label={t('fields.accessMode')}>
            <Select options={choicesOf(ACCESS_MODES, provider?.access_mode, accessModeText, t)} />
          </Form.Item>
          <Form.Item name="default_api_protocol" label={t('fields.protocol')}>
            <Select options={choicesOf(API_PROTOCOLS, provider?.default_api_protocol, protocolText, t)} />
          </Form.Item>
        </div>
      </Form>
      <ModelRows
        rows={rows}
        providerType={type}
        marksUnnamed={isTried}
        onChange={changeRows}
        extra={
          <Button size="small" icon={<CloudDownloadOutlined />} loading={isFetching} onClick={() => void fetchModels()}>
            {t('fetchModels')}
          </Button>
        }
      />
    </EditorDrawer>
  );
}
