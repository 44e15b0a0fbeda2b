/*
 * Answers questions put to a table whose first row holds titles. `chosenValues` picks the records
 * that meet the criteria table and takes one column of them, and `over` hands these values to an
 * ordinary aggregate. DGET alone looks at the values itself.
 */
import { rowsOf } from '../lists';
import { errors, isEmpty, text, type Value } from '../values';
import { type LibraryFunction, ofLists } from './adapter';
import { aggregates } from './aggregates';
import { matchCriteria } from './criteria';
import { statistics } from './statistics';

/** The values of one column in the rows that meet the criteria: each row of these is one way to meet them. */
function chosenValues(database: Value, field: Value, criteria: Value): Value[] {
  const [titles = [], ...records] = rowsOf(database);
  const columnOf = (name: Value) => titles.findIndex((title) => text(title).toLowerCase() === text(name).toLowerCase());
  // A number counts columns from 1, so 2 is place 1; a title is sought without regard to case, and
  // the first match wins.
  const column = typeof field === 'number' ? field - 1 : columnOf(field);
  if (column < 0 || column >= titles.length) throw errors.value;
  const [names = [], ...choices] = rowsOf(criteria);
  const columns = names.map(columnOf);
  const isMet = (record: readonly Value[], choice: readonly Value[]) =>
    choice.every((criterion, place) => isEmpty(criterion) || matchCriteria(record[columns[place]!], criterion));
  // A criteria row of empty cells takes every record; titles with no row below them take none.
  return records.filter((record) => choices.some((choice) => isMet(record, choice))).map((record) => record[column]);
}

const over =
  (reduce: LibraryFunction): LibraryFunction =>
  (database, field, criteria) =>
    reduce(chosenValues(database, field, criteria));

export const databaseFunctions = ofLists({
  DSUM: over(aggregates.SUM),
  DAVERAGE: over(aggregates.AVERAGE),
  DCOUNT: over(aggregates.COUNT),
  DCOUNTA: over(aggregates.COUNTA),
  DMAX: over(aggregates.MAX),
  DMIN: over(aggregates.MIN),
  DPRODUCT: over(aggregates.PRODUCT),
  DSTDEV: over(statistics['STDEV.S']),
  DSTDEVP: over(statistics['STDEV.P']),
  DVAR: over(statistics['VAR.S']),
  DVARP: over(statistics['VAR.P']),
  DGET: (database, field, criteria) => {
    const found = chosenValues(database, field, criteria);
    // Several matches give `errors.num`, none gives `errors.value`.
    return found.length === 1 ? found[0] : found.length ? errors.num : errors.value;
  },
});
