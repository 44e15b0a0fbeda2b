import type { FormInstance } from 'antd';
import { useEffect, useRef, useState } from 'react';
import type { EtlColumn } from '../../../../contracts/jobs';
import { ETL } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import { canChangeSource } from '../kinds';
import { isExtended, mapColumns } from '../source/columns';
import { useSource } from '../source/useSource';
import { EXISTING_TABLE, type ImportForm } from './record';
import type { Warehouse } from './useWarehouse';

interface MappingOptions {
  initial: ImportForm | undefined;
  warehouse: Warehouse;
  /** Told for what the columns have been read. */
  onRead(subject: string): void;
}

export type Mapping = ReturnType<typeof useMapping>;

/** The columns that the source has, and where each goes: into a new table, or into one of the warehouse. */
export function useMapping(form: FormInstance<ImportForm>, values: ImportForm | undefined, options: MappingOptions) {
  const { initial, warehouse, onRead } = options;
  const { loadTables, loadColumns, clearTables, clearColumns } = warehouse;
  const { etl_db, sheet_type, sheet_name } = values ?? {};
  const isExisting = sheet_type === EXISTING_TABLE;
  const hasWarehouse = isExisting && etl_db !== undefined;
  const targets = isExisting ? warehouse.columns : undefined;

  const [isAutomatic, setAutomatic] = useState(true);
  /** Places in another table are looked up for all columns, else only for new ones: the stored mapping is the user's. */
  const places = useRef({ isAnew: false, isStored: true });
  const mapAnew = () => {
    places.current = { isAnew: true, isStored: false };
  };
  const isFree = ({ name, o_name }: EtlColumn) => {
    const { isAnew, isStored } = places.current;
    const isKnown = isStored && initial?.columns?.some((column) => column.o_name === o_name);
    return isAnew || (name === o_name && !isKnown);
  };
  const source = useSource(form, { targets: isAutomatic ? targets : undefined, isFree, onRead });
  const canRead = values !== undefined && canChangeSource(values);

  useEffect(() => {
    if (hasWarehouse) void loadTables(etl_db);
  }, [hasWarehouse, etl_db, loadTables]);
  useEffect(() => {
    if (hasWarehouse && sheet_name) void loadColumns(etl_db, sheet_name);
    else clearColumns();
  }, [hasWarehouse, etl_db, sheet_name, loadColumns, clearColumns]);
  useEffect(() => {
    if (!isAutomatic || !targets?.length) return;
    const held: EtlColumn[] = form.getFieldValue('columns') ?? [];
    const mapped = mapColumns(held, targets, isFree);
    places.current.isAnew = false;
    if (mapped.some((column, place) => column !== held[place])) form.setFieldValue('columns', mapped);
  }, [form, isAutomatic, targets]);

  /** Of a source that is there, and that can be read from here. */
  function readColumns(): void {
    if (canRead && (values.type !== ETL.workbook || values.excels?.file_path)) void source.read();
  }

  /** Extended columns are the user's own work, and some sources can't be read again. */
  function clearTable(): void {
    const columns = values?.columns ?? [];
    form.setFieldsValue({ sheet_name: '', primary_key: '' });
    form.setFieldValue(
      'columns',
      canRead ? columns.filter(isExtended) : columns.map((column) => ({ ...column, name: column.o_name })),
    );
    clearColumns();
    mapAnew();
    source.forget();
  }

  return {
    source,
    canRead,
    readColumns,
    targets,
    tables: warehouse.tables,
    isReadingTables: warehouse.isReadingTables,
    isAutomatic,
    setAutomatic(next: boolean) {
      if (next) mapAnew();
      setAutomatic(next);
    },
    loadTables: () => hasWarehouse && void loadTables(etl_db),
    /** Reads both sides again; undefined where there is nothing to read. */
    refresh:
      canRead || hasWarehouse
        ? () => {
            if (canRead) void source.read();
            if (hasWarehouse && sheet_name) void loadColumns(etl_db, sheet_name, true);
          }
        : undefined,
    changeWarehouse(next: Id) {
      form.setFieldValue('etl_db', next);
      clearTables(); // those of the old one are none of the new one's
      clearTable();
    },
    /** Between a new table and one that is there. */
    changeKind() {
      clearTable();
      readColumns();
    },
    changeTable() {
      clearColumns();
      mapAnew();
    },
  };
}
