/*
 * Edits the settings of one knowledge base, or collects those of a new one, in a form built from a
 * list of fields. The record is turned into form values, with icon and colour joined into a single
 * "look" that LookPicker edits. On OK the look is taken apart again and the flat values go to the
 * caller, which does the saving.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import type { KnowledgeBase, KnowledgeBaseValues } from '../../services/agent/knowledge';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { IconColorPicker } from './tree/IconColorPicker';
import { COLOR_PRESETS } from './tree/presets';

/**
 * Each value is also the end of a translation key, as in strategies.auto, so a new one needs a
 * text.
 */
const STRATEGIES = ['off', 'auto', 'always'];

interface Look {
  icon?: string;
  color?: string;
}

/**
 * Icon and colour share one control and therefore one field; look exists only within the form and
 * does not reach the caller's onOk.
 */
type Form = KnowledgeBaseValues & { look?: Look };

interface BaseEditorProps {
  /** Absent for a new one. */
  base?: KnowledgeBase;
  open: boolean;
  onOk(values: KnowledgeBaseValues): unknown;
  onCancel(): void;
}

/** Name, look and eyes of a knowledge base. */
export function BaseEditor({ base, onOk, ...modal }: BaseEditorProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  // While the dialog is closed the key is undefined; it becomes 'models' on opening, when the list
  // is needed.
  const { value: providers } = useLoaded(modal.open ? 'models' : undefined, () => agentApi.getEffectiveLLMProviders());
  // Offers models that support vision, from all providers in one list. A model without is_active
  // counts as active, since just an explicit false drops it. The provider's name in brackets tells
  // apart equal model names. Until the providers are there the list is empty.
  const models = useMemo(
    () =>
      (providers ?? []).flatMap(({ name, models: own = [] }) =>
        own
          .filter((model) => model.supports_vision && model.is_active !== false)
          .map((model) => ({ value: model.id, label: `${model.display_name || model.model_name} (${name})` })),
      ),
    [providers],
  );
  const fields = useMemo<SettingsField<Form>[]>(() => {
    // Ties a field to the vision switch: strategy and model depend on vision_enabled being true.
    const whenSeeing = { condition: { field: 'vision_enabled', value: true } };
    return [
      {
        name: 'name',
        label: t('fields.name'),
        rules: [{ required: true, whitespace: true, message: t('required.name') }],
        extraProps: { maxLength: 50 },
      },
      { name: 'description', label: t('fields.description'), type: 'textarea', extraProps: { maxLength: 200 } },
      { name: 'look', label: null, type: 'custom', customRender: () => <LookPicker /> },
      { name: 'enabled', label: t('fields.enabled'), type: 'switch' },
      { name: 'vision_enabled', label: t('fields.vision'), tooltip: t('fields.visionHint'), type: 'switch' },
      {
        name: 'vision_strategy',
        label: t('fields.visionStrategy'),
        type: 'select',
        options: STRATEGIES.map((value) => ({ value, label: t(`strategies.${value}`) })),
        dependency: whenSeeing,
      },
      {
        name: 'vision_model',
        label: t('fields.visionModel'),
        type: 'select',
        options: models,
        rules: [{ required: true, message: t('required.visionModel') }],
        dependency: whenSeeing,
      },
    ];
  }, [t, models]);
  // Memoized on base, so a new render of the parent does not hand the form a new object while the
  // user is typing.
  const formData = useMemo<Partial<Form>>(() => {
    if (!base) {
      const look = { icon: 'book', color: COLOR_PRESETS[0] };
      return { name: '', enabled: true, vision_enabled: false, vision_strategy: 'auto', look };
    }
    // Picked one by one, so that the record's other properties, such as its id, don't get into the
    // form values.
    const { name, description, enabled, vision_enabled, vision_strategy, vision_model, icon, color } = base;
    return { name, description, enabled, vision_enabled, vision_strategy, vision_model, look: { icon, color } };
  }, [base]);
  return (
    <FormModal<Form>
      title={t(base ? 'editBase' : 'newBase')}
      fields={fields}
      formData={formData}
      onOk={({ look, ...values }) => onOk({ ...values, ...look })}
      {...modal}
    />
  );
}

/**
 * The form supplies value and onChange, which is why both are optional and the field list can
 * write it without props. Each change spreads the old look first: choosing an icon keeps the
 * colour, and the other way round.
 */
function LookPicker({ value = {}, onChange }: { value?: Look; onChange?(look: Look): void }) {
  return (
    <IconColorPicker
      icon={value.icon}
      color={value.color}
      onIconChange={(icon) => onChange?.({ ...value, icon })}
      onColorChange={(color) => onChange?.({ ...value, color })}
    />
  );
}
