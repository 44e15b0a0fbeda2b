/*
 * Pins down which colours and colour settings count as painting nothing.
 */
import { expect, test } from 'vitest';
import { hasVisiblePaint, isTransparentPaint } from './values';

// Spaces and case don't matter, but the value must be a text: null is not transparent, although as
// a setting it paints nothing.
test.each([
  ['#FFF0', true],
  ['#ffffff00', true],
  ['rgba(0, 0, 0, 0)', true],
  ['rgba(0,0,0,0.00)', true],
  [' Transparent ', true],
  ['', true],
  ['rgba(0,0,0,.0)', false],
  ['#fff', false],
  ['#000', false],
  [null, false],
])('%j is transparent: %s', (value, isTransparent) => expect(isTransparentPaint(value)).toBe(isTransparent));

// A switch in show decides before the colour does.
test.each([
  [{ show: false, value: 'red' }, false],
  [{ show: true, value: 'red' }, true],
  [{ show: true, value: '#0000' }, false],
  [{ mode: 'auto', color: 'red' }, false],
  [{ dark: '#000' }, true],
  [null, false],
  ['red', true],
])('%j paints: %s', (setting, isVisible) => expect(hasVisiblePaint(setting)).toBe(isVisible));
