/*
 * Edits the prompts saved for a skill and starts new ones from its scenario templates. The form
 * holds title, instruction and sheets, while the prompt text lives in the token editor and is kept
 * in the prompt ref. What is open stands in selected: '' for a new prompt, 'saved:' with an id, or
 * the path of a scenario. Each opening raises newest, so a load or save that ends later can tell
 * that something else is open. On saving, known is the base against which changes are found.
 */
import { DeleteOutlined } from '@ant-design/icons';
import { Button, Form, Input, Spin } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createEmptySlateValue, parseTemplateToSlateValue, TokenEditor, type TokenEditorHandle } from '../../../agent';
import { joinLists } from '../../../kernel/join';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { PromptTemplate, ScenarioTemplate, SkillConfig } from '../../../services/agent/skills';
import { failureText } from '../../../shell/core/failures';
import { leftPlaces } from '../../../shell/core/leftWork';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftValues } from '../../../shell/ui/saving/useLeftForm';
import { type ChosenSheet, SheetsSelect, sheetOf } from '../../parts/SheetsSelect';
import { useTold } from '../../parts/useTold';
import { nameOf } from '../skillRights';
import { pathOfTemplate, promptText, TemplateCache } from './templates';

interface UsageForm {
  title: string;
  usage_instruction?: string;
  related_datasheets?: ChosenSheet[];
}

/** What users set in a prompt, as the form has it. */
const partsOf = ({ title, usage_instruction, related_datasheets, content }: Omit<PromptTemplate, 'id'>) => ({
  title,
  usage_instruction: usage_instruction ?? '',
  related_datasheets: ((related_datasheets ?? []) as ChosenSheet[]).map(sheetOf),
  content: promptText(parseTemplateToSlateValue(content)).trim(),
});
/**
 * Derived from partsOf, so the known, the typed and the newly read prompt share one shape, and a
 * field added there appears in all of them.
 */
type PromptParts = ReturnType<typeof partsOf>;

interface UsageSettingsTabProps {
  skill: SkillConfig;
  onChangedState(isChanged: boolean): void;
}

/** How a skill is offered to users: a prompt with slots to fill in, and the data that goes along. */
export function UsageSettingsTab({ skill, onChangedState }: UsageSettingsTabProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const message = useMessage();
  const told = useTold();
  const [form] = Form.useForm<UsageForm>();
  const editor = useRef<TokenEditorHandle>(null);
  // The latest nodes reported by the editor. As a ref it can be read when saving without a render
  // for each keystroke.
  const prompt = useRef<readonly unknown[]>(createEmptySlateValue());
  /** The prompt as it was before the user touched it. */
  const storedPrompt = useRef('');
  /** The saved prompt as the form has shown or written it. */
  const known = useRef<PromptParts>(undefined);
  const [isChanged, setChanged] = useState(false);
  const { leave } = useUnsavedChanges(isChanged);
  // Runs on mount too, so the parent first hears false. A new callback alone does not call it
  // again.
  useEffect(() => onChangedState(isChanged), [isChanged]);
  // Kept in state so that one cache lasts while the component is mounted; a new one in each render
  // would forget what was read.
  const [cache] = useState(() => new TemplateCache((id, path) => quietAgentApi.getSkillScenarioTemplate(id, path)));
  const newest = useRef(0);
  const [selected, setSelected] = useState('');
  const [isLoading, setLoading] = useState(false);
  const scenarios = useLoaded(skill.id, (id) => agentApi.getSkillScenarioTemplates(id));
  const saved = useLoaded(skill.id, (id) => agentApi.getSkillPromptTemplates({ skill_id: id }));
  // Undefined for a new prompt and for a scenario, in which case saving creates a prompt instead
  // of updating one.
  const edited = saved.value?.find(({ id }) => selected === `saved:${id}`);

  // setFieldsValue does not fire onValuesChange, so filling the form does not count as the user's
  // change. Without sheets the field is emptied.
  function fill({ title = '', usage_instruction = '' }: Partial<PromptTemplate>, sheets: ChosenSheet[] = []): void {
    form.setFieldsValue({ title, usage_instruction, related_datasheets: sheets });
    setChanged(false);
  }

  function setPrompt(content?: string): void {
    const value = parseTemplateToSlateValue(content);
    // Set before the editor is touched, because its onChange compares each text with this one.
    // Without content the editor stays cleared and the stored text is ''.
    storedPrompt.current = content ? promptText(value) : '';
    editor.current?.clear();
    if (content) editor.current?.setValue(value);
  }

  async function choose(template: ScenarioTemplate): Promise<void> {
    const path = pathOfTemplate(template);
    // If one template takes number 1 and another takes 2 before the first has loaded, the first
    // finds 1 !== 2 afterwards and leaves the form alone.
    newest.current += 1;
    const own = newest.current;
    setSelected(path);
    setLoading(true);
    setPrompt();
    // What the list already knows is shown while the content is on its way.
    fill(template);
    try {
      const content = await cache.load(skill.id, path);
      if (own !== newest.current) return;
      // An empty title or instruction in the content falls back to the one from the list, hence ||
      // and not ??.
      fill({
        title: content.title || template.title,
        usage_instruction: content.usage_instruction || template.usage_instruction,
      });
      setPrompt(content.content);
    } catch (failure) {
      if (own !== newest.current) return;
      // After a failed load the tab stands on an empty new prompt, with nothing selected.
      form.resetFields();
      setSelected('');
      message.error(await failureText(failure, t('skillManager.tplLoadFailed')));
    } finally {
      // An outdated load must not stop the spinner that a newer one has started.
      if (own === newest.current) setLoading(false);
    }
  }

  function open(template?: PromptTemplate): void {
    newest.current += 1; // what is on its way comes too late
    setLoading(false);
    setSelected(template ? `saved:${template.id}` : '');
    setPrompt(template?.content);
    // Brought into the same shape as the value in save: trimmed text and sheets reduced by
    // sheetOf. Differences in form alone would otherwise look like edits.
    known.current = template && partsOf(template);
    fill(template ?? {}, known.current?.related_datasheets);
  }

  // The space at the end closes the id: 'usage of skill 1 ' is no prefix of a place that belongs
  // to skill 12.
  const place = `usage of skill ${skill.id} `;
  // Opens the saved prompt for which work was left, so that selected leads useLeftValues to the
  // same place. For a new prompt or a scenario no template is found and nothing is opened.
  const goOn = useEffectEvent(() => {
    const [left] = leftPlaces(place);
    const template = saved.value?.find(({ id }) => left === `${place}saved:${id}`);
    if (template) open(template);
  });
  const isKnown = saved.value !== undefined;
  // Waits for the saved prompts, as no left place can be matched without them. It depends on
  // isKnown and not on the list, so a reload that keeps isKnown true does not reopen anything.
  useEffect(() => {
    if (isKnown) goOn();
  }, [isKnown]);
  // The place is false until the list is there and while a template loads, so half-filled forms
  // have none. An open prompt gives, for instance, 'usage of skill s-1 saved:p-1'.
  useLeftValues(isKnown && !isLoading && place + selected, {
    isChanged,
    // The prompt is no form field, so its text is added by hand; fill takes it out again in the
    // same way.
    read: () => ({ ...form.getFieldsValue(true), content: promptText(prompt.current) }),
    fill({ content, ...values }) {
      form.setFieldsValue(values);
      if (typeof content === 'string') editor.current?.setValue(parseTemplateToSlateValue(content));
      // Needed because setFieldsValue reports no change, yet restored work is still unsaved.
      setChanged(true);
    },
  });

  /** Gives nothing when a colleague's work in the prompt shall stay. */
  const change = ({ id }: PromptTemplate, before: PromptParts, value: PromptParts) =>
    saveChanges({
      record: `prompt ${id}`,
      known: before,
      value,
      // Reads the skill's prompts afresh and picks this one; the result is undefined when it has
      // been deleted meanwhile.
      read: async () =>
        (await quietAgentApi.getSkillPromptTemplates({ skill_id: skill.id })).find((one) => one.id === id),
      partsOf,
      // The skill's name goes along with whatever has changed: a new title alone is sent as title
      // and skill_name.
      write: (changes) => quietAgentApi.updateSkillPromptTemplate(id, { ...changes, skill_name: nameOf(skill) }),
      nameOf: {
        title: t('usage.title'),
        usage_instruction: t('usage.instruction'),
        content: t('usage.prompt'),
        related_datasheets: t('usage.sheets'),
      },
      join: { related_datasheets: joinLists({ keyOf: ({ id }) => id, nameOf: ({ name }) => name }) },
    });

  const [isSaving, save] = useSingleRun(async () => {
    // A failed validation becomes undefined and ends the save quietly, since the form shows the
    // messages at its fields.
    const values = await form.validateFields().catch(() => undefined);
    if (!values) return;
    const content = promptText(prompt.current).trim();
    // The prompt's Form.Item has no name and no rules, so an empty text has to be caught here.
    // Text of spaces alone is trimmed to '' and refused too.
    if (!content) return void message.error(t('usage.promptRequired'));
    const value = partsOf({ ...values, content });
    // Taken before the first request, to notice after it whether another prompt has been opened.
    const own = newest.current;
    let id = edited?.id;
    let stored: PromptParts | undefined;
    const isSaved = await told(
      async () => {
        if (edited && known.current) {
          stored = await change(edited, known.current, value);
          // Without a stored result nothing was written, and false keeps the steps after told from
          // treating the prompt as saved.
          return stored !== undefined;
        }
        // Scenarios end up here as well: saving one makes a new prompt of the skill and leaves the
        // template as it is.
        const created = { ...value, skill_id: skill.id, skill_name: nameOf(skill) };
        ({ id } = await quietAgentApi.createSkillPromptTemplate(created));
        stored = value;
      },
      { success: t('common:baocunchenggong'), failure: t('common:caozuoshibai') },
    );
    if (!isSaved) return;
    if (own !== newest.current) return void (await saved.reload()); // another one is open by now
    // What was stored now is the base for the next save; with the old one, this save's own edits
    // would be found as changes again.
    known.current = stored;
    // Not trimmed, unlike the saved content, because onChange compares the untrimmed text.
    storedPrompt.current = promptText(prompt.current);
    setChanged(false);
    await saved.reload();
    // A created prompt is selected after the reload, when the list can contain its id and edited
    // can be found. The number is checked again because another prompt may have been opened during
    // the reload.
    if (own === newest.current) setSelected(`saved:${id}`);
  });
  const remove = (template: PromptTemplate) =>
    showDeleteConfirm({
      itemName: template.title,
      async onOk() {
        await told(() => quietAgentApi.deleteSkillPromptTemplate(template.id), {
          success: t('common:shanchuchenggong'),
        });
        open();
        await saved.reload();
      },
    });

  return (
    <div className="yqt-skill-usage yqt-plain-buttons">
      <nav aria-label={t('tabs.usage')}>
        <button type="button" aria-current={selected === '' || undefined} onClick={() => void leave(open)}>
          {t('usage.new')}
        </button>
        <h4>{t('usage.saved')}</h4>
        {saved.value?.map((template) => (
          <button
            key={template.id}
            type="button"
            aria-current={template === edited || undefined}
            onClick={() => void leave(() => open(template))}
          >
            {template.title}
          </button>
        ))}
        {scenarios.value && scenarios.value.length > 0 && <h4>{t('usage.scenarios')}</h4>}
        {scenarios.value?.map((template) => (
          <button
            key={pathOfTemplate(template)}
            type="button"
            aria-current={selected === pathOfTemplate(template) || undefined}
            onClick={() => void leave(() => choose(template))}
          >
            {template.title || pathOfTemplate(template)}
          </button>
        ))}
      </nav>
      <Spin spinning={isLoading}>
        <Form form={form} layout="vertical" onValuesChange={() => setChanged(true)}>
          <HeldFields isHeld={isSaving}>
            <Form.Item
              name="title"
              label={t('usage.title')}
              rules={[{ required: true, whitespace: true, message: t('usage.titleRequired') }]}
            >
              <Input maxLength={50} />
            </Form.Item>
            <Form.Item name="usage_instruction" label={t('usage.instruction')}>
              <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} />
            </Form.Item>
            <Form.Item label={t('usage.prompt')} extra={t('usage.promptHint', { example: `{{${t('usage.slot')}}}` })}>
              <div className="yqt-skill-prompt chat-sdk-root">
                <TokenEditor
                  ref={editor}
                  label={t('usage.prompt')}
                  placeholder={t('usage.promptPlaceholder')}
                  onChange={(value) => {
                    prompt.current = value;
                    // Compares texts and not nodes, so showing the stored prompt is no change. It
                    // only ever sets true: typing the old text again leaves the tab marked as
                    // changed.
                    if (promptText(value) !== storedPrompt.current) setChanged(true);
                  }}
                  onSubmit={() => editor.current?.insertText('\n')}
                />
              </div>
            </Form.Item>
            <Form.Item name="related_datasheets" label={t('usage.sheets')}>
              <SheetsSelect />
            </Form.Item>
          </HeldFields>
          <Button type="primary" loading={isSaving} onClick={() => void save()}>
            {t('common:baocun')}
          </Button>
          {edited && (
            <Button type="text" danger icon={<DeleteOutlined />} onClick={() => remove(edited)}>
              {t('common:shanchu')}
            </Button>
          )}
        </Form>
      </Spin>
    </div>
  );
}
