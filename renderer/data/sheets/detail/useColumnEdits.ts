import isEqual from 'lodash/isEqual';
import mapValues from 'lodash/mapValues';
import { useEffect, useRef, useState } from 'react';
import type { DataAssetTable, DatasheetColumn } from '../../../contracts/data';
import { joinRecords, joinValues } from '../../../kernel/join';
import { getColmunById, updateDataAssetTable } from '../../../services/datasheet';
import { isUnanswered } from '../../../shell/core/failures';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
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

/** By the `o_name` of a column what its user has changed in it. */
type Edits = Record<string, Partial<DatasheetColumn>>;

const withEdits = (columns: readonly DatasheetColumn[], edits: Partial<Edits>): DatasheetColumn[] =>
  columns.map((column) => (Object.hasOwn(edits, column.o_name) ? { ...column, ...edits[column.o_name] } : column));

/** What these columns hold in the places that the edits change. */
const placesOf = (edits: Edits, columns: readonly DatasheetColumn[]): Edits => {
  const byName = new Map(columns.map((column) => [column.o_name, column]));
  return mapValues(edits, (change, o_name) => {
    const places = Object.keys(change) as (keyof DatasheetColumn)[];
    return Object.fromEntries(places.map((place) => [place, byName.get(o_name)?.[place]]));
  });
};

const joinColumns = joinRecords<Partial<DatasheetColumn>>({ members: { ai_aliases: joinValues } });

/**
 * The columns while they are being edited. Every edit shows at once. They are saved one after the other, into the columns
 * that the server has by then: colleagues name and explain columns at the same time. What it refuses goes back.
 */
export function useColumnEdits(sheet: DataAssetTable, onSaved: (change: Partial<DataAssetTable>) => void) {
  const stored = columnsIn(sheet);
  const [columns, setColumns] = useState(stored);
  const state = useRef({
    ...{ accepted: stored, sending: {} as Edits, edits: {} as Edits, isSaving: false },
    /** For the edits that are not sent yet. */
    waiting: [] as ((isSaved: boolean) => void)[],
  });
  const saved = useRef(onSaved);
  useEffect(() => {
    saved.current = onSaved;
  });
  const show = () => {
    const { accepted, sending, edits } = state.current;
    setColumns(withEdits(withEdits(accepted, sending), edits));
  };

  // The sheet was read again.
  useEffect(() => {
    const { current } = state;
    if (current.isSaving || current.accepted === stored) return;
    current.accepted = stored;
    show();
  }, [stored]);

  async function send(sending: Edits): Promise<boolean> {
    let latest = sheet;
    const { accepted } = state.current;
    const partsOf = (one: DataAssetTable) => placesOf(sending, columnsIn(one));
    const kept = await saveChanges<Edits, DataAssetTable>({
      record: `columns of sheet ${sheet.id}`,
      known: placesOf(sending, accepted),
      value: sending,
      async read() {
        latest = await getColmunById(sheet.id);
        return latest;
      },
      partsOf,
      async write(changes) {
        const next = withEdits(columnsIn(latest), changes);
        const change = withColumns(latest, next);
        await updateDataAssetTable({ id: sheet.id, params: { type: sheet.type, data_sheet: sheet.id, ...change } });
        state.current.accepted = next;
        forgetAnswers(sheet.id);
        saved.current(change);
      },
      nameOf: Object.fromEntries(accepted.map(({ o_name, name }) => [o_name, name])),
      join: Object.fromEntries(Object.keys(sending).map((o_name) => [o_name, joinColumns])),
    });
    return kept !== undefined;
  }

  /** After a lost answer: what the server has shows, and not what it had. */
  async function hasArrived(sending: Edits): Promise<boolean> {
    const latest = await getColmunById(sheet.id, { skipErrorMessage: true });
    const now = columnsIn(latest);
    state.current.accepted = now;
    saved.current(withColumns(latest, now));
    return isEqual(placesOf(sending, now), sending);
  }

  async function save(): Promise<void> {
    const { current } = state;
    if (current.isSaving) return;
    current.isSaving = true;
    while (Object.keys(current.edits).length > 0) {
      current.sending = current.edits;
      current.edits = {};
      const waiting = current.waiting.splice(0);
      const { sending } = current;
      const isSaved = await send(sending)
        .catch((failure) => isUnanswered(failure) && hasArrived(sending))
        .catch(() => false); // the HTTP client has told the user why
      current.sending = {};
      show();
      for (const tell of waiting) tell(isSaved);
    }
    current.isSaving = false;
  }

  /** Gives whether it is saved. */
  function edit(place: number, change: Partial<DatasheetColumn>): Promise<boolean> {
    const { accepted, edits, waiting } = state.current;
    const o_name = accepted[place]?.o_name;
    if (o_name === undefined) return Promise.resolve(false);
    state.current.edits = { ...edits, [o_name]: { ...edits[o_name], ...change } };
    const end = new Promise<boolean>((resolve) => waiting.push(resolve));
    show();
    void save();
    return end;
  }

  return { columns, edit };
}
