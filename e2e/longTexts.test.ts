/*
 * Gives each reader of typed text a very long input made to be hard for it, and checks only the
 * time, not the result. It guards against patterns whose work grows with the square of the length:
 * 200,000 characters would then take some 40 billion steps.
 */
import { expect, test } from 'vitest';
import { extractAggregations, parseFieldText, plainTemplate } from '../renderer/charts/core/options/templates';
import { placesOf } from '../renderer/forms/render/reactions/changes';
import { readQuantity } from '../renderer/kernel/numberFormat';
import { askedAmount, typedNumber } from '../renderer/kernel/numbers';
import { sqlPlaceholders } from '../renderer/kernel/sqlParams';
import { shownValue } from '../renderer/report/formula/evaluate/shown';

/** Whoever opens a dashboard, a form or a report reads all that its author and everybody else have typed there. */
const LENGTH = 200_000;

test.each<[name: string, read: (text: string) => unknown, begin: string, part: string]>([
  ['a typed number', typedNumber, '', '1'],
  ['a number in a formula', shownValue, '', '1'],
  ['an amount in a formula', askedAmount, '+', ' '],
  ['a share', askedAmount, '1%', ' %'],
  ['a number with its unit', readQuantity, '', '1'],
  ['a label', plainTemplate, '', '<'],
  ['a line of a label', plainTemplate, '', '<br'],
  ['the fields of a label', extractAggregations, '', '${'],
  ['a field of a label', parseFieldText, '', '('],
  ['the parameters of a query', sqlPlaceholders, '', '${a'],
  ['the places of a rule', (text) => placesOf(text, {}), '', 'a.'],
])('%s is read at once, however long it is', (_name, read, begin, part) => {
  // The count is rounded down: '<br' comes 66,666 times. The ending breaks the run, so that a
  // pattern which nearly fits has to give up late.
  const text = `${begin}${part.repeat(LENGTH / part.length)}x\n!`;
  const start = performance.now();
  read(text);
  expect(performance.now() - start).toBeLessThan(3000); // some took minutes
});
