import { useEffect, useRef, useState } from 'react';
import type { DataAssetTable, DatasheetColumn } from '../../../contracts/data';
import { updateDataAssetTable } from '../../../services/datasheet';
import { forgetAnswers } from '../preview/previewCache';

/** The columns that a sheet's readers get: those after its processing, where it has any. */
export const columnsIn = (sheet: DataAssetTable): DatasheetColumn[] => processedColumns(sheet) ?? sheet.columns;

/** A processing that has not run yet has an empty list. */
const processedColumns = ({ processing_config: processing }: Pick<DataAssetTable, 'processing_config'>) =>
  processing?.output_columns?.length ? processing.output_columns : undefined;

export const withColumns = (
  sheet: Pick<DataAssetTable, 'processing_config'>,
  columns: DatasheetColumn[],
): Partial<DataAssetTable> =>
  sheet.processing_config && processedColumns(sheet)
    ? { processing_config: { ...sheet.processing_config, output_columns: columns } }
    : { columns };

/**
 * The columns while they are being edited. Every edit shows at once; they are saved one after the other, each time the
 * whole list. After a refusal the list of the last accepted save comes back.
 */
export function useColumnEdits(sheet: DataAssetTable, onSaved: (change: Partial<DataAssetTable>) => void) {
  const stored = columnsIn(sheet);
  const [columns, setColumns] = useState(stored);
  const state = useRef({ accepted: stored, latest: stored, isSaving: false });
  const saved = useRef(onSaved);
  useEffect(() => {
    saved.current = onSaved;
  });

  // The sheet was read again: what others have changed must not be undone by the next edit.
  useEffect(() => {
    const { current } = state;
    if (current.isSaving || current.accepted === stored) return;
    Object.assign(current, { accepted: stored, latest: stored });
    setColumns(stored);
  }, [stored]);

  async function save(): Promise<void> {
    const { current } = state;
    if (current.isSaving) return;
    current.isSaving = true;
    while (current.latest !== current.accepted) {
      const sending = current.latest;
      const change = withColumns(sheet, sending);
      try {
        await updateDataAssetTable({ id: sheet.id, params: { type: sheet.type, data_sheet: sheet.id, ...change } });
        current.accepted = sending;
        forgetAnswers(sheet.id);
        saved.current(change);
      } catch {
        current.latest = current.accepted; // the HTTP client has told the user why
        setColumns(current.accepted);
      }
    }
    current.isSaving = false;
  }

  function edit(place: number, change: Partial<DatasheetColumn>): void {
    const { latest } = state.current;
    const column = latest[place];
    if (!column) return;
    state.current.latest = latest.with(place, { ...column, ...change });
    setColumns(state.current.latest);
    void save();
  }

  return { columns, edit };
}
