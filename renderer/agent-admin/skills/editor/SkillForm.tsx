/*
 * Edits a skill's settings in a drawer, or collects everything for a new one. A record becomes
 * flat form values through valuesOf, and settingsOf turns these back into what is stored; both the
 * comparison with the server's state and the saving rest on this round trip. An existing skill is
 * saved by merging the user's changes into the latest record, a new one by a single call that
 * carries its files. The text and usage tabs save for themselves and report unsaved work here,
 * which keeps the drawer open after a save.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Switch, Tabs, Upload, type UploadFile } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { joinLists, joinRecords, joinValues } from '../../../kernel/join';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { SkillConfig } from '../../../services/agent/skills';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import { EditorDrawer } from '../../parts/EditorDrawer';
import { isFilledIn } from '../../parts/isFilledIn';
import { useTold } from '../../parts/useTold';
import { type MetadataPair, metadataToPairs, pairsToMetadata } from '../metadata';
import { normalizeRequirements, type RequirementRow, storedRequirements } from '../requirements';
import { nameOf } from '../skillRights';
import { UsageSettingsTab } from '../usage/UsageSettingsTab';
import { ConnectorRequirementsEditor } from './ConnectorRequirementsEditor';
import { IconField } from './IconField';
import { MetadataPairsEditor } from './MetadataPairsEditor';
import { SkillFiles } from './SkillFiles';
import { SkillMdTab } from './SkillMdTab';
import { toToolOptions } from './toolOptions';
import '../skills.css';

/**
 * Each value also ends a translation key, as in "toolPolicies.additive", so a new policy needs a
 * label there too.
 */
const TOOL_POLICIES = ['additive', 'restrictive'];

/**
 * The form's own shape: the category stands apart from the other metadata, and metadata is a list
 * of pairs so that rows can be edited.
 */
interface Values {
  name: string;
  display_name: string;
  description?: string;
  scope?: string;
  tool_policy?: string;
  category?: string;
  capability_tools?: string[];
  is_active: boolean;
  connector_requirements?: RequirementRow[];
  metadata_pairs?: MetadataPair[];
  /**
   * This text and the references have fields in the form of a new skill alone; settingsOf leaves
   * both out.
   */
  skill_md_body?: string;
  /**
   * Picked files wait in this list until the skill is created, since the Upload's beforeUpload
   * returns false.
   */
  references?: UploadFile[];
}

const newSkill: Partial<Values> = { is_active: true, scope: '', tool_policy: 'additive', skill_md_body: '' };

/**
 * Gaps in a record are filled with the same defaults that settingsOf uses: a missing scope becomes
 * '', an empty policy 'additive', and a skill without is_active counts as active. Should the two
 * differ, an untouched field would look changed.
 */
const valuesOf = (skill: SkillConfig): Partial<Values> => ({
  name: skill.name,
  display_name: skill.display_name,
  description: skill.description,
  scope: skill.scope ?? '',
  tool_policy: skill.tool_policy || 'additive',
  category: String(skill.metadata?.category ?? ''),
  capability_tools: Array.isArray(skill.capability_tools) ? skill.capability_tools : [],
  is_active: skill.is_active !== false,
  connector_requirements: normalizeRequirements(skill.connector_requirements),
  metadata_pairs: metadataToPairs(skill.metadata),
});

/**
 * Spreading undefined adds nothing, so without pairs the result is just the category. It is
 * written last and is present even when empty, which lets a user clear it.
 */
const metadataOf = ({ metadata_pairs, category }: Partial<Values>) => ({
  ...pairsToMetadata(metadata_pairs),
  category: category?.trim() ?? '',
});

/** What the form sets of a skill. */
const settingsOf = (values: Partial<Values>) => ({
  display_name: values.display_name ?? '',
  description: values.description,
  scope: values.scope ?? '',
  tool_policy: values.tool_policy || 'additive',
  is_active: values.is_active !== false,
  metadata: metadataOf(values),
  capability_tools: values.capability_tools ?? [],
  connector_requirements: storedRequirements(values.connector_requirements),
});

/**
 * Metadata is joined key by key, so that two people who changed different keys need not collide;
 * each key serves as its own label.
 */
const joinMetadata = joinRecords<ReturnType<typeof metadataOf>>({ nameOf: (key) => key });

interface SkillFormProps {
  open: boolean;
  mode: 'edit' | 'create';
  /** The skill that is edited. */
  initial?: SkillConfig;
  /**
   * Sent as source_ns when a skill is created; editing leaves it alone.
   */
  defaultSourceNs: string;
  /** Called after everything that is saved, pictures too. */
  onSaved(): unknown;
  onClose(): void;
}

/** The editor of a skill. What belongs to its folder is saved for itself, tab by tab. */
export function SkillForm({ open, mode, initial, defaultSourceNs, onSaved, onClose }: SkillFormProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const message = useMessage();
  const told = useTold();
  const [form] = Form.useForm<Values>();
  // Covers the metadata form, while the two flags below are set by the tabs that save for
  // themselves. The drawer counts as changed when one of the three is set.
  const [isChanged, setChanged] = useState(false);
  const [isTextChanged, setTextChanged] = useState(false);
  const [isUsageChanged, setUsageChanged] = useState(false);
  const [tab, setTab] = useState('metadata');
  // In create mode a passed record is ignored, and from here on an undefined skill means a new
  // one.
  const skill = mode === 'edit' ? initial : undefined;
  const isReadOnly = Boolean(skill?.is_system);
  const { value: tools } = useLoaded(open ? 'tools' : undefined, () => agentApi.getTools());

  /** As the form was filled from it: the list may be read again meanwhile. */
  const known = useRef<SkillConfig>(undefined);
  // Keyed by the id and not by the record, because saving a picture or a tab may reload the list
  // while the form still holds unsaved input.
  useEffect(() => {
    if (!open) return;
    fill(skill);
    setTextChanged(false);
    setUsageChanged(false);
    setTab('metadata');
  }, [open, skill?.id, form]); // a record that was read again takes nothing from the user
  // The record name tells skills apart and uses 'new' where there is no id yet; it is false while
  // the drawer is closed. Input that is brought back marks the form as changed.
  useLeftForm(form, open && `skill ${skill?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });

  // The reset comes first because setFieldsValue merges: a field that the next record lacks would
  // otherwise keep the former skill's value. Setting values by code does not fire onValuesChange,
  // so the flag is cleared by hand. The known record must be the one shown, as later changes are
  // measured against it.
  function fill(record: SkillConfig | undefined): void {
    known.current = record;
    form.resetFields();
    form.setFieldsValue(record ? valuesOf(record) : newSkill);
    setChanged(false);
  }

  /** Gives false when a colleague's work in the skill shall stay. */
  async function change(stored: SkillConfig, values: Values): Promise<boolean> {
    // Filled by write alone, so it stays undefined when nothing was sent, and the form is then not
    // refilled.
    let latest: SkillConfig | undefined;
    // Stored records take the same way through the form's shape as the user's input. A record with
    // an empty tool_policy thus compares equal to a form that shows 'additive', and no change is
    // seen where nobody made one.
    const partsOf = (one: SkillConfig) => settingsOf(valuesOf(one));
    // Three states meet here: what the form was filled from, what it holds now and what the server
    // has at this moment. Lists and metadata get joiners of their own, so that additions from both
    // sides can be kept.
    const saved = await saveChanges({
      record: `skill ${stored.id}`,
      known: partsOf(known.current ?? stored),
      value: settingsOf(values),
      // The record is picked out of the full list, and is undefined if the skill has been deleted
      // meanwhile.
      read: async () => (await quietAgentApi.getSkillConfigs()).find(({ id }) => id === stored.id),
      partsOf,
      async write(changes) {
        latest = await quietAgentApi.updateSkillConfig(stored.id, changes as Partial<SkillConfig>);
        return latest;
      },
      nameOf: {
        display_name: t('fields.displayName'),
        description: t('fields.description'),
        scope: t('fields.scope'),
        tool_policy: t('fields.toolPolicy'),
        is_active: t('fields.active'),
        metadata: t('skillManager.metadata'),
        capability_tools: t('fields.tools'),
        connector_requirements: t('requirements.title'),
      },
      join: { metadata: joinMetadata, capability_tools: joinValues, connector_requirements: joinLists() },
    });
    // Other tabs may keep the editor open: it goes on with what the colleagues have done.
    if (latest) fill(latest);
    return saved !== undefined;
  }

  // The order matters: check the fields, store, clear the flag, close if no other tab has open
  // work, then tell the owner. A failed or refused save stops before the flag is cleared, so the
  // input stays in the open drawer.
  const [isSaving, save] = useSingleRun(async () => {
    if (!(await isFilledIn(form))) return;
    // With true the form gives its whole store, including entries that have no field, such as the
    // stored part of a metadata pair. pairsToMetadata needs it to give back untouched values in
    // their first type.
    const values: Values = form.getFieldsValue(true);
    // The tools and requirements are taken out because the create call wants the tools as one
    // text: ['a', 'b'] goes out as 'a,b'. Editing passes the values whole and does not use these
    // parts.
    const { capability_tools, connector_requirements, ...common } = settingsOf(values);
    const failure = t('skillManager.createFailed');
    let isSaved: boolean;
    if (skill) {
      isSaved = await told(() => change(skill, values), {
        success: t('common:baocunchenggong'),
        failure,
      });
    } else {
      // The field's required mark is for the eye and brings no rule with it, so an empty or blank
      // text has to be caught here.
      const body = values.skill_md_body?.trim();
      if (!body) return void message.error(t('skillManager.skillMdRequired'));
      isSaved = await told(
        () =>
          quietAgentApi.createSkillWithFiles({
            ...common,
            name: values.name.trim(),
            capability_tools: capability_tools.join(','),
            allowed_tools: '',
            source_ns: defaultSourceNs,
            connector_requirements: connector_requirements as never,
            skill_md: new File([body], 'SKILL.md', { type: 'text/markdown' }),
            references: (values.references ?? []).flatMap(({ originFileObj }) => originFileObj ?? []),
          }),
        { success: t('common:xinjianchenggong'), failure },
      );
    }
    if (!isSaved) return;
    // Needed besides the one in fill, which does not run for a new skill or when nothing had to be
    // written.
    setChanged(false);
    // Closing now would drop the unsaved text or usage settings of the other tabs.
    if (!isTextChanged && !isUsageChanged) onClose();
    await onSaved();
  });

  // The same fields stand alone for a new skill and in the first tab for an existing one. The name
  // can be typed only at creation: it is locked later and is not among the settings that are sent.
  // Its pattern lets blanks stand around it, since creating trims them, so " my-skill " is stored
  // as "my-skill".
  const fields = (
    <Form form={form} layout="vertical" disabled={isReadOnly} onValuesChange={() => setChanged(true)}>
      {skill && <IconField skill={skill} disabled={isReadOnly} onSaved={onSaved} />}
      <div className="yqt-admin-columns">
        <Form.Item
          name="name"
          label={t('fields.name')}
          tooltip={t('fields.nameHint')}
          rules={[
            { required: true, message: t('required.name') },
            { pattern: /^\s*[\w-]+\s*$/, message: t('required.plainName') },
          ]}
        >
          <Input disabled={Boolean(skill)} maxLength={60} autoFocus={!skill} />
        </Form.Item>
        <Form.Item
          name="display_name"
          label={t('fields.displayName')}
          rules={[{ required: true, whitespace: true, message: t('required.displayName') }]}
        >
          <Input maxLength={60} autoFocus={Boolean(skill)} />
        </Form.Item>
        <Form.Item name="category" label={t('fields.category')}>
          <Input maxLength={30} />
        </Form.Item>
        <Form.Item name="scope" label={t('fields.scope')} tooltip={t('fields.scopeHint')}>
          <Input />
        </Form.Item>
        <Form.Item name="tool_policy" label={t('fields.toolPolicy')}>
          <Select options={TOOL_POLICIES.map((value) => ({ value, label: t(`toolPolicies.${value}`) }))} />
        </Form.Item>
        <Form.Item name="is_active" label={t('fields.active')} valuePropName="checked">
          <Switch />
        </Form.Item>
      </div>
      <Form.Item name="description" label={t('fields.description')} extra={t('fields.descriptionHint')}>
        <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} />
      </Form.Item>
      <Form.Item name="capability_tools" label={t('fields.tools')}>
        <Select mode="multiple" showSearch={{ optionFilterProp: 'label' }} options={toToolOptions(tools)} />
      </Form.Item>
      <ConnectorRequirementsEditor disabled={isReadOnly} />
      <MetadataPairsEditor disabled={isReadOnly} />
      {!skill && (
        <>
          <Form.Item name="skill_md_body" label="SKILL.md" required extra={t('skillMdHint')}>
            <Input.TextArea rows={12} className="yqt-skill-text" />
          </Form.Item>
          <Form.Item
            name="references"
            label={t('tabs.references')}
            valuePropName="fileList"
            getValueFromEvent={(event: { fileList: UploadFile[] }) => event.fileList}
          >
            <Upload multiple beforeUpload={() => false}>
              <Button icon={<UploadOutlined />}>{t('addFiles')}</Button>
            </Upload>
          </Form.Item>
        </>
      )}
    </Form>
  );

  // The drawer offers its save on the metadata tab alone, and not for system skills; the other
  // tabs bring their own ways to save. The metadata tab is rendered by force, so its fields are
  // mounted whichever tab is in front.
  return (
    <EditorDrawer
      open={open}
      title={skill ? nameOf(skill) : t('newSkill')}
      size={860}
      isChanged={isChanged || isTextChanged || isUsageChanged}
      isSaving={isSaving}
      onSave={isReadOnly || tab !== 'metadata' ? undefined : save}
      onClose={onClose}
    >
      {skill ? (
        <Tabs
          activeKey={tab}
          onChange={setTab}
          items={[
            { key: 'metadata', label: t('tabs.metadata'), forceRender: true, children: fields },
            {
              key: 'skillMd',
              label: 'SKILL.md',
              children: <SkillMdTab skill={skill} onChangedState={setTextChanged} />,
            },
            {
              key: 'references',
              label: t('tabs.references'),
              children: <SkillFiles skill={skill} folder="references" disabled={isReadOnly} />,
            },
            {
              key: 'assets',
              label: t('tabs.assets'),
              children: <SkillFiles skill={skill} folder="assets" disabled={isReadOnly} />,
            },
            {
              key: 'usage',
              label: t('tabs.usage'),
              children: <UsageSettingsTab skill={skill} onChangedState={setUsageChanged} />,
            },
          ]}
        />
      ) : (
        fields
      )}
    </EditorDrawer>
  );
}
