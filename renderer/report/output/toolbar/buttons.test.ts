/*
 * Checks batchParams: which query parameters a batch button offers, for exports and for prints.
 * Both tests choose from the same three definitions.
 */
import { expect, test } from 'vitest';
import type { QueryParam } from '../../../contracts/query';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { batchParams, EXPORT_BATCH, PRINT_BATCH } from './buttons';

/**
 * Only the second is meant for batches: a missing mark becomes NaN and '0' becomes 0, and neither
 * equals 1.
 */
const definitions = [{ id: 1 }, { id: 2, batchExportPrint: 1 }, { id: 3, batchExportPrint: '0' }] as QueryParam[];

// The named ids mix '1' and 3 on purpose, because ids are compared as strings.
test.each<[string, Partial<SheetToolbarButton>, number[]]>([
  ['a parameter that is meant for batches makes one', { type: 7 }, [2]],
  ['a button names its own', { type: 7, isBatchExport: true, exportParams: ['1', 3] }, [1, 3]],
  ['a button that is hidden offers none', { type: 7, show: false }, []],
  ['a button for prints offers no exports', { type: 6, isBatchPrint: true, printParams: [1] }, []],
])('batches of exports: %s', (_, button, expected) => {
  const params = batchParams([button as SheetToolbarButton], definitions, EXPORT_BATCH);
  expect(params.map(({ id }) => id)).toEqual(expected);
});

test('a parameter that is meant for batches is there for prints, too', () => {
  const print = { type: 6, isBatchPrint: false } as SheetToolbarButton;
  expect(batchParams([print], definitions, PRINT_BATCH)).toEqual([definitions[1]]);
});
