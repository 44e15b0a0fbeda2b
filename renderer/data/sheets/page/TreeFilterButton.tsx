/*
 * Offers the tree filter as groups of radio buttons in a popover. It keeps no state: each choice
 * goes to the caller as a complete new filter, and the value that comes back sets the buttons and
 * the dot.
 */
import { FilterOutlined } from '@ant-design/icons';
import { Badge, Button, Popover, Radio } from 'antd';
import { useTranslation } from 'react-i18next';
import { NO_FILTER, type TreeFilter } from './filter';

interface TreeFilterButtonProps {
  value: TreeFilter;
  onChange(value: TreeFilter): void;
  canOrder: boolean;
}

/**
 * Names and values also form the text keys, such as filter.kind.sql, so a new value needs a text
 * as well.
 */
const CHOICES: { name: keyof TreeFilter; values: string[] }[] = [
  { name: 'field', values: ['all', 'name', 'note'] },
  { name: 'kind', values: ['all', 'sql', 'workbook'] },
  { name: 'order', values: ['none', 'created', 'changed', 'name'] },
];

/** Where the search looks, which sheets show, and in which order. */
export function TreeFilterButton({ value, onChange, canOrder }: TreeFilterButtonProps) {
  const { t } = useTranslation('pages/dataAsset');
  // Comparing as JSON depends on the order of keys; replacing one key in a spread copy keeps that
  // order.
  const isChanged = JSON.stringify(value) !== JSON.stringify(NO_FILTER);
  const content = CHOICES.filter(({ name }) => canOrder || name !== 'order').map(({ name, values }) => (
    <section key={name} className="yqt-tree-filter">
      <h4>{t(`filter.${name}.title`)}</h4>
      <Radio.Group
        vertical
        value={value[name]}
        options={values.map((one) => ({ value: one, label: t(`filter.${name}.${one}`) }))}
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
