/*
 * Checks the palette against the types that charts and widgets register, and its texts in two
 * languages. The language is a global setting, so it is put back to Chinese after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { typeRecords } from '../charts/types/chartMap';
import { setConfig } from '../widgets';
import { paletteEntry, paletteGroups } from './palette';
import { widgetTypes } from './runtime/types';

afterEach(() => setConfig({ language: 'zh' }));

test('every widget that a dashboard can hold is offered once', () => {
  const offered = paletteGroups().flatMap(({ childArr }) => childArr.map(({ type }) => type));
  const holdable = [
    ...typeRecords.flatMap(({ entries }) => entries.filter(({ deprecated }) => !deprecated)),
    ...widgetTypes.filter(({ group }) => group !== 'standsForOthers'),
  ].map(({ type }) => type);
  // Sorted lists rather than sets are compared, so a type offered twice fails as surely as one
  // that is missing.
  expect(offered.toSorted()).toEqual(holdable.toSorted());
  expect(paletteGroups().every(({ childArr }) => childArr.length > 0)).toBe(true);
});

test('the palette speaks the language of the moment and ends with the modules of the host page', () => {
  expect(paletteEntry('BaseTable')).toEqual({ type: 'BaseTable', text: '明细表' });
  expect(paletteEntry('DateFilter')?.text).toBe('日期过滤'); // no palette has it, old dashboards do
  // No reload is needed, because names are chosen at each call and not when the module loads.
  setConfig({ language: 'en' });
  expect(paletteEntry('BaseTable')?.text).toBe('Detail table');
  const last = paletteGroups([{ folder: 'sun', text: 'Sun', type: 'mySun' }]).at(-1);
  expect(last).toMatchObject({ index: 8, childArr: [{ type: 'mySun', text: 'Sun', url: 'sun', cType: 'custom' }] });
});
