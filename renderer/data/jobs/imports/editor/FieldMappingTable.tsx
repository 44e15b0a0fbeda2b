/*
 * Draws the mapping of source columns to warehouse columns as an editable table. It is a
 * controlled field: the list comes in as value, and each edit hands a whole new list to onChange
 * while the table keeps no copy to edit. Cells find their column by o_name, which is also the row
 * key, so o_name has to be unique within the list. Whether targets is given decides between
 * choosing from an existing table and typing a free name.
 */
import { ReloadOutlined } from '@ant-design/icons';
import { Button, Checkbox, Input, Select } from 'antd';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn } from '../../../../contracts/jobs';
import { StatusTag } from '../../../../shell/ui/list/StatusTag';
import { DataGrid } from '../../../../shell/ui/table/DataGrid';
import type { GridColumn } from '../../../../shell/ui/table/gridColumns';
import { isExtended } from '../source/columns';
import { TypeSelect } from '../TypeSelect';

interface FieldMappingTableProps {
  value?: EtlColumn[];
  onChange?(columns: EtlColumn[]): void;
  /** The columns of an existing table; absent for a table that the import makes itself. */
  targets?: string[];
  isAutomatic: boolean;
  onAutomatic(isAutomatic: boolean): void;
  isRefreshing: boolean;
  /** Absent where nothing can be read again. */
  onRefresh?(): void;
}

/**
 * One shared array, so the rows keep their identity between renders while no value is given.
 */
const NO_COLUMNS: EtlColumn[] = [];

/** Which column of the source goes into which column of the warehouse table; one without a target stays out. */
export function FieldMappingTable({ value = NO_COLUMNS, targets, ...props }: FieldMappingTableProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const latest = useRef({ value, onChange: props.onChange });
  // Without a dependency list this runs after each render, so the cell handlers, which are
  // memoized without value, still start from the list last drawn.
  useEffect(() => {
    latest.current = { value, onChange: props.onChange };
  });

  const columns = useMemo((): GridColumn<EtlColumn>[] => {
    const change = (changed: EtlColumn, part: Partial<EtlColumn>) => {
      // Only the matching entry becomes a new object. With city and amount held, changing city
      // leaves the amount object as it was.
      const next = latest.current.value.map((one) => (one.o_name === changed.o_name ? { ...one, ...part } : one));
      latest.current.onChange?.(next);
    };
    // Undefined targets leave options undefined and lead to the text input; an empty list still
    // gives a select, with nothing to choose.
    const options = targets?.map((name) => ({ value: name, label: name }));
    return [
      {
        key: 'o_name',
        title: t('dataGovernance.yuanziduan'),
        dataIndex: 'o_name',
        width: 200,
        render: (_value, column) => (
          <>
            {column.o_name} {isExtended(column) && <StatusTag type="info">{t('dataGovernance.kuozhanlie')}</StatusTag>}
          </>
        ),
      },
      {
        key: 'data_type',
        title: t('dataGovernance.shujuleixing'),
        width: 120,
        render: (_value, column) => (
          <TypeSelect value={column.data_type} onChange={(data_type) => change(column, { data_type })} />
        ),
      },
      {
        key: 'name',
        title: t('dataGovernance.mubiaoziduan'),
        width: 240,
        // Clearing the select yields undefined, which is stored as '' and so leaves the column
        // out. The error mark needs a non-empty target list, so names aren't marked while the list
        // is empty.
        render: (_value, column) =>
          options ? (
            <Select
              size="small"
              allowClear
              showSearch
              style={{ width: '100%' }}
              status={column.name && targets?.length && !targets.includes(column.name) ? 'error' : undefined}
              placeholder={t('dataGovernance.budaoru')}
              aria-label={`${t('dataGovernance.mubiaoziduan')} ${column.o_name}`}
              value={column.name || undefined}
              options={options}
              onChange={(name = '') => change(column, { name })}
            />
          ) : (
            <Input
              size="small"
              placeholder={t('dataGovernance.budaoru')}
              aria-label={`${t('dataGovernance.mubiaoziduan')} ${column.o_name}`}
              value={column.name}
              onChange={({ target }) => change(column, { name: target.value })}
            />
          ),
      },
    ];
  }, [t, targets]);

  return (
    <div className="yqt-mapping">
      <header>
        {targets && (
          <Checkbox checked={props.isAutomatic} onChange={({ target }) => props.onAutomatic(target.checked)}>
            {t('dataGovernance.zidongyinghe')}
          </Checkbox>
        )}
        {props.onRefresh && (
          <Button size="small" icon={<ReloadOutlined />} loading={props.isRefreshing} onClick={props.onRefresh}>
            {t('dataGovernance.shuaxinziduanliebiao')}
          </Button>
        )}
      </header>
      <DataGrid
        columns={columns}
        rows={value}
        rowKey="o_name"
        density="standard"
        locale={{ emptyText: t('dataGovernance.meiyouziduan') }}
      />
    </div>
  );
}
