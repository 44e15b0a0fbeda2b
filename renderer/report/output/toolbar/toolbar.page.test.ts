/*
 * Builds a real sheet with custom toolbar buttons in the browser, then checks which buttons
 * appear, how their icons are drawn and what a click does. Computed styles are read, so the stage
 * has to be in the document before the book is made on it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { spreadsheet } from '../../grid/workbook/factory';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 900px; height: 300px';
document.body.append(stage);

let book: Spreadsheet;
afterEach(() => book.destroy());

const drawing =
  '<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><path d="M0 0h1v1z"/></svg>';

test('buttons show with the icons that their author chose, and do what he wants', async () => {
  // The second entry is hidden so that the test can see it left out: five entries give four
  // buttons.
  const toolbarButtonList: SheetToolbarButton[] = [
    { type: 6, text: 'Paper', icon: 'refresh' },
    { type: 7, text: '导出', show: false },
    { type: 8, text: 'Plain', icon: null as never },
    { type: 8, text: 'Drawing', icon: drawing, color: '#ff0000', eventType: 3 },
    { type: 8, text: 'Letter', icon: 'fa fa-edit', eventType: 1, reportId: '/report-preview?id=3', isOpen: 1 },
  ];
  const openAddress = vi.fn();
  const sheets = [{ name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: 'x' }] }] }];
  book = spreadsheet(stage, { openAddress }, { version: '2.0', toolbarButtonList, sheets });
  await book.refresh();
  const [print, plain, own, letter, ...others] = stage.querySelectorAll<HTMLElement>('[role="toolbar"] button');
  expect([print, plain, own, letter].map((button) => button!.title)).toEqual(['Paper', 'Plain', 'Drawing', 'Letter']);
  expect(others).toEqual([]);
  expect(print!.querySelector('path')!.getAttribute('d')).toContain('a5 5 0 1 1');
  // The drawing serves as a mask over the background, so its colour #ff0000 is found in
  // backgroundColor, as rgb(255, 0, 0).
  const { maskImage, backgroundColor, width } = getComputedStyle(own!.querySelector('i')!);
  expect([maskImage.slice(0, 24), backgroundColor, width]).toEqual([
    'url("data:image/svg+xml;',
    'rgb(255, 0, 0)',
    '16px',
  ]);
  await expect.poll(() => getComputedStyle(letter!.querySelector('i')!, '::before').content).toMatch(/^".+"$/);

  const heard = vi.fn();
  book.on('toolbar-event', heard);
  own!.click();
  letter!.click();
  // Letter was clicked last, yet the last event is that of Drawing: a button with an address opens
  // it and raises no event.
  expect(heard.mock.lastCall![0]).toMatchObject({ text: 'Drawing' });
  expect(openAddress).toHaveBeenCalledWith('/report-preview?id=3', '_blank');
});
