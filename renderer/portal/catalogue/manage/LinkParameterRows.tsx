/*
 * Edits a list of parameters as rows within a form field and keeps no state of its own. Typing,
 * choosing a source, adding and deleting each hand a whole new array to onChange, and the rows
 * change once the form passes that array back as value.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { LinkParameter } from '../../../services/portal';
import { SOURCES } from '../linkParameters';

interface LinkParameterRowsProps {
  /** From the form. */
  value?: LinkParameter[];
  onChange?(rows: LinkParameter[]): void;
}

/** What an outside address is told, a row for each parameter. */
export function LinkParameterRows({ value = [], onChange }: LinkParameterRowsProps) {
  const { t } = useTranslation(['pages/dataPortalManagement', 'common']);
  // Copies the list and the one changed row, and leaves the array from the form untouched. With
  // three rows and place 1, rows 0 and 2 remain the same objects. Only the given fields are
  // overwritten, so a value typed for a fixed source stays in the row when another source is
  // chosen, though its input disappears.
  const change = (place: number, changed: Partial<LinkParameter>) =>
    onChange?.(value.map((row, index) => (index === place ? { ...row, ...changed } : row)));
  return (
    <div className="yqt-portal-parameters">
      {value.map((row, place) => (
        <div key={place}>
          <Input
            aria-label={t('canshuming')}
            placeholder={t('canshuming')}
            value={row.name}
            onChange={({ target }) => change(place, { name: target.value })}
          />
          <Select
            aria-label={t('canshulaiyuan')}
            value={row.source}
            options={SOURCES.map((source) => ({ value: source, label: t(`sources.${source}`) }))}
            onChange={(source) => change(place, { source })}
          />
          {row.source === 'fixed' && (
            <Input
              aria-label={t('canshuzhi')}
              placeholder={t('canshuzhi')}
              value={row.value}
              onChange={({ target }) => change(place, { value: target.value })}
            />
          )}
          <Button
            type="text"
            icon={<DeleteOutlined />}
            aria-label={t('common:shanchu')}
            onClick={() => onChange?.(value.toSpliced(place, 1))}
          />
        </div>
      ))}
      <Button
        type="dashed"
        icon={<PlusOutlined />}
        onClick={() => onChange?.([...value, { name: '', source: 'username' }])}
      >
        {t('tianjiacanshu')}
      </Button>
    </div>
  );
}
