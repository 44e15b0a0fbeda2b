/*
 * Lets the user choose a source, fields of it and, for a filter, the field or parameter that it
 * narrows. It keeps no state: the choices come in as `value`, and each change goes out as the part
 * that differs. The dialog for new components and the panel of existing ones both use it, each
 * merging the parts in its own way. Choices that depend on another are reset in the same change as
 * that one.
 */
import { Form, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { SheetSelect } from '../../../shell/ui/data/SheetSelect';
import type { FilterBinding, HtmlBiComponent } from '../types';
import type { SourceSchemas } from './useSources';

export interface ChosenFields {
  source: string;
  dimensions: string[];
  measures: string[];
  filterBindingKind: FilterBinding['kind'];
  /**
   * Empty as long as nothing is chosen for the filter.
   */
  filterBindingName: string;
}

interface SourceFieldsProps {
  kind: HtmlBiComponent['kind'];
  value: ChosenFields;
  sources: SourceSchemas;
  /**
   * Receives only the changed keys; whoever passes it must keep the rest.
   */
  onChange(change: Partial<ChosenFields>): void;
}

/** What a component reads: its source, the fields of that, and what a filter narrows. */
export function SourceFields({ kind, value, sources, onChange }: SourceFieldsProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { source, dimensions, measures, filterBindingKind, filterBindingName } = value;
  // An unknown source, or one not loaded yet, gives no name and empty lists, so the selects are
  // drawn without options.
  const { name, fields = [], params = [] } = sources.get(source) ?? {};
  const isParameter = kind === 'filter' && filterBindingKind === 'parameter';
  const fieldOptions = fields.map((field) => ({ value: field.field, label: field.name }));
  // Searching goes by label because the value is the key of the field, which users need not know.
  const choose = (label: string, chosen: string[], change: (next: string[]) => void) => (
    <Form.Item label={label}>
      <Select
        mode="multiple"
        aria-label={label}
        showSearch={{ optionFilterProp: 'label' }}
        value={chosen}
        options={fieldOptions}
        onChange={change}
      />
    </Form.Item>
  );
  // Another source empties dimensions, measures and the filter's name, as they belong to the
  // former one. A field chosen for a filter is written twice: 大区 becomes both the name of the
  // binding and the only dimension, from which the filter gets its values.
  return (
    <>
      <Form.Item label={t('source')}>
        <SheetSelect
          allowClear={false}
          value={source}
          name={name}
          onChange={(id) => onChange({ source: String(id ?? ''), dimensions: [], measures: [], filterBindingName: '' })}
        />
      </Form.Item>
      {kind === 'filter' && (
        <Form.Item label={t('filters')}>
          <Select
            aria-label={t('filters')}
            value={filterBindingKind}
            options={(['field', 'parameter'] as const).map((one) => ({ value: one, label: t(`bindings.${one}`) }))}
            onChange={(next) => onChange({ filterBindingKind: next, filterBindingName: '' })}
          />
        </Form.Item>
      )}
      {isParameter && (
        <Form.Item label={t('parameter')}>
          <Select
            aria-label={t('parameter')}
            value={filterBindingName || undefined}
            options={params.map((one) => ({ value: one, label: one }))}
            notFoundContent={t('noParameters')}
            onChange={(next) => onChange({ filterBindingName: next })}
          />
        </Form.Item>
      )}
      {kind === 'filter' && !isParameter && (
        <Form.Item label={t('field')}>
          <Select
            aria-label={t('field')}
            showSearch={{ optionFilterProp: 'label' }}
            value={filterBindingName || dimensions[0]}
            options={fieldOptions}
            onChange={(next) => onChange({ filterBindingName: next, dimensions: [next] })}
          />
        </Form.Item>
      )}
      {kind === 'chart' && choose(t('dimensions'), dimensions, (next) => onChange({ dimensions: next }))}
      {kind !== 'filter' && choose(t('measures'), measures, (next) => onChange({ measures: next }))}
    </>
  );
}
