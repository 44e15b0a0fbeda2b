/*
 * Shows a filter button whose popover holds one radio group for each part of the tree filter. It
 * keeps no state: the chosen values come in from the parent, and each choice goes back as a whole
 * new filter with the other part unchanged.
 */
import { FilterOutlined } from '@ant-design/icons';
import { Badge, Button, Popover, Radio } from 'antd';
import { useTranslation } from 'react-i18next';
import { NO_FILTER, type TreeFilter } from './tree';

/**
 * The names are both fields of TreeFilter and ends of text keys, as in "filter.kind".
 */
const CHOICES = [
  { name: 'field', values: ['1', '2', '3'] },
  { name: 'kind', values: ['4', '5', '6'] },
] as const;

interface TreeFilterButtonProps {
  value: TreeFilter;
  onChange(value: TreeFilter): void;
}

/** Where the search looks, and which kinds of reports show. */
export function TreeFilterButton({ value, onChange }: TreeFilterButtonProps) {
  const { t } = useTranslation('pages/analysis');
  // Puts a dot on the button, so that a narrowed tree is noticed while the popover is closed.
  const isChanged = value.field !== NO_FILTER.field || value.kind !== NO_FILTER.kind;
  const content = CHOICES.map(({ name, values }) => (
    <section key={name} className="yqt-analysis-filter">
      <h4>{t(`filter.${name}`)}</h4>
      <Radio.Group
        vertical
        value={value[name]}
        options={values.map((one) => ({ value: one, label: t(`filter.${one}`) }))}
        onChange={({ target }) => onChange({ ...value, [name]: target.value })}
      />
    </section>
  ));
  return (
    <Popover trigger="click" placement="bottomRight" content={content}>
      <Badge dot={isChanged} offset={[-6, 6]}>
        <Button type="text" icon={<FilterOutlined />} aria-label={t('filter.title')} />
      </Badge>
    </Popover>
  );
}
