/*
 * Checks in a page that theme variables land on the right elements, and that renaming an icon
 * replaces its picture's class.
 */
import { expect, test } from 'vitest';
import { Icon } from './Icon';
import { applyReportThemeVars } from './theme';

test('a report on a dark page has header colours of its own, and the page keeps those set last', () => {
  const colour = (element: HTMLElement) =>
    getComputedStyle(element).getPropertyValue('--lm-report-sheet-header-text').trim();
  const target = document.body.appendChild(document.createElement('div'));
  const dark = applyReportThemeVars(target, true);
  // Each call writes to the root element, so this one replaces the dark colours there. The target
  // isn't passed again and keeps its dark ones.
  const light = applyReportThemeVars();
  expect([colour(target), colour(document.documentElement)]).toEqual([
    dark['--lm-report-sheet-header-text'],
    light['--lm-report-sheet-header-text'],
  ]);
  expect(dark).not.toEqual(light);
});

test('an icon changes its picture', () => {
  const icon = new Icon('copy', 'small');
  icon.setName('paste');
  expect(icon.el.outerHTML).toBe(
    '<div class="lm-report-icon small"><div class="lm-report-icon-img paste"></div></div>',
  );
});
