import type { Json } from '../../../contracts/widget';
import { isRecord, mergeRecords } from '../../../kernel/records';
import type { FlatSchema } from './flat';
import { type DataPath, parsePath, readPath, removePath, writePath } from './paths';

type Move = (record: Json, path: DataPath, bind: unknown) => Json;

/** Where a field's value is stored: false for nowhere, one path, or one path for each entry of a list. */
export function parseBindPath(bind: unknown): boolean | DataPath | DataPath[] | undefined {
  if (bind === undefined || bind === null || bind === '') return undefined;
  if (typeof bind === 'boolean') return bind;
  return Array.isArray(bind) ? bind.map((path) => parsePath(String(path))) : parsePath(String(bind));
}

const isPathList = (bind: DataPath | DataPath[]): bind is DataPath[] => Array.isArray(bind[0]);

const put = (record: Json, path: DataPath, value: unknown): Json => {
  const present = readPath(record, path);
  return writePath(record, path, isRecord(present) && isRecord(value) ? mergeRecords(present, value) : value);
};

const moveOut: Move = (record, path, bind) => {
  const target = parseBindPath(bind);
  const value = readPath(record, path);
  if (target === undefined || target === true) return record;
  const rest = removePath(record, path);
  if (target === false || value === undefined) return rest;
  if (!isPathList(target)) return put(rest, target, value);
  if (!Array.isArray(value)) return rest;
  return target.reduce(
    (moved, one, place) => (place < value.length ? writePath(moved, one, value[place]) : moved),
    rest,
  );
};

const moveIn: Move = (record, path, bind) => {
  const source = parseBindPath(bind);
  if (source === undefined || typeof source === 'boolean') return record;
  if (!isPathList(source)) {
    const value = readPath(record, source);
    return value === undefined ? record : put(removePath(record, source), path, value);
  }
  const values = source.map((one) => readPath(record, one));
  if (values.every((value) => value === undefined)) return record;
  return writePath(source.reduce(removePath, record), path, values);
};

/** Runs a move in every row of the lists that the field stands in. */
function moveField(
  record: Json,
  lists: string[],
  bind: unknown,
  move: Move,
  atRoot: (row: unknown, key: string) => unknown,
): Json {
  const [first = '', ...inner] = lists;
  const path = parsePath(first);
  if (inner.length === 0) return move(record, path, bind);
  const rows = readPath(record, path);
  if (!Array.isArray(rows)) return record;
  const isOwnRow = inner.length === 1 && bind === 'root';
  return writePath(
    record,
    path,
    rows.map((row) => {
      if (isOwnRow) return atRoot(row, inner[0]!);
      return isRecord(row) ? moveField(row, inner, bind, move, atRoot) : row;
    }),
  );
}

function moveAll(values: Json, flat: FlatSchema, move: Move, atRoot: (row: unknown, key: string) => unknown): Json {
  return Object.entries(flat).reduce((moved, [key, { schema }]) => {
    const { bind } = schema;
    if (key === '#' || bind === undefined || bind === null) return moved;
    // A list's own key ends with "[]", but it is moved as a whole.
    const lists = key.replace(/\[\]$/, '').split(/\[\]\.?/);
    return moveField(moved, lists, bind, move, atRoot);
  }, values);
}

/** From the fields to where their values are stored. Gives the same record when no field is bound. */
export const applyBindOnSubmit = (values: Json, flat: FlatSchema): Json =>
  moveAll(values, flat, moveOut, (row, key) => readPath(row, parsePath(key)));

/** The way back. A row that is a plain value becomes a record again. */
export const applyBindOnLoad = (values: Json, flat: FlatSchema): Json =>
  moveAll(values, flat, moveIn, (row, key) => writePath({}, parsePath(key), row));
