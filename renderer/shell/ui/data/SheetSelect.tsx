import { TreeSelect } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { isMissing } from '../../../kernel/records';
import { type DataNode, type DataSource, getDataSelectionKey } from './dataNodes';
import { useSheetChoices } from './useSheetChoices';

interface SheetSelectProps {
  id?: string;
  value?: Id | null;
  onChange?(id: Id | undefined, sheet: DataNode | undefined): void;
  /** The name of the chosen sheet, for one that the user doesn't find in the trees. */
  name?: string;
  sources?: readonly DataSource[];
  placeholder?: string;
  disabled?: boolean;
  /** False where there has to be one. */
  allowClear?: boolean;
}

/** One data sheet, from the data centre or the user's own. */
export function SheetSelect({ value, onChange, name, sources, placeholder, ...select }: SheetSelectProps) {
  const { t } = useTranslation('components/data');
  const { sheets, treeProps } = useSheetChoices(sources);
  /** It was deleted, or the user has no right to it. */
  const unknown = sheets.size > 0 && !treeProps.loading ? t('unavailableSheet', { id: value }) : String(value);
  const key = isMissing(value) ? undefined : getDataSelectionKey('table', value);
  return (
    <TreeSelect
      {...treeProps}
      {...select}
      placeholder={placeholder ?? treeProps.placeholder}
      value={key ? { value: key, label: sheets.get(key)?.title ?? name ?? unknown } : undefined}
      onChange={(next?: { value: string; label?: unknown }) => {
        const sheet = next && sheets.get(next.value);
        onChange?.(sheet?.id, sheet);
      }}
    />
  );
}
