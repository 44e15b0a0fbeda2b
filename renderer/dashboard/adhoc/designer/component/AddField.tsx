import { PlusOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet } from '../../../../contracts/workspace';
import { ChoiceMenu } from '../../../../shell/ui/menu/ChoiceMenu';
import { type AnyField, nameOf } from '../../query/fields';
import { listFields } from './data/selection';

type Items = NonNullable<MenuProps['items']>;

/** A menu of all fields scrolls. */
export const LONG_MENU = 'yqt-adhoc-long-menu';

/** The fields of the analysis as entries of a menu, below the names of their data sets where there are several. */
export function fieldItems(
  dataSets: readonly AdHocDataSet[],
  onChoose: (field: AnyField) => void,
  accepts: (field: AnyField) => boolean = () => true,
): Items {
  const groups = dataSets.map((dataSet) => ({
    key: String(dataSet.id),
    type: 'group' as const,
    label: dataSet.name,
    children: listFields([dataSet])
      .filter(({ field }) => accepts(field))
      .map(({ key, field }) => ({ key: `field:${key}`, label: nameOf(field), onClick: () => onChoose(field) })),
  }));
  const filled = groups.filter(({ children }) => children.length > 0);
  return filled.length === 1 ? filled[0]!.children : filled;
}

interface AddFieldProps {
  /** The name of the place that gets the field. */
  name: string;
  items: Items;
}

/** Puts a field where dragging it would. */
export function AddField({ name, items }: AddFieldProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const label = t('addFieldTo', { name });
  return (
    <ChoiceMenu menu={{ items, className: LONG_MENU }}>
      <Button
        type="text"
        size="small"
        icon={<PlusOutlined />}
        title={label}
        aria-label={label}
        disabled={items.length === 0}
      />
    </ChoiceMenu>
  );
}
