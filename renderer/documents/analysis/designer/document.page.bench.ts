/*
 * Measures how long a large document takes to open, to be written as markup and to take in
 * letters, and how long a Word file takes to write. The first three share one markup, and what is
 * drawn goes into one room on the page, so each run has to clear away its own surface before the
 * next. The times depend on real layout and painting, for which the room is attached to the body
 * and has a fixed height.
 */
import { createElement, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { bench, figure } from '../../../../e2e/kit/bench';
import { untilIdle } from '../../../../e2e/kit/quiet';
import type { Json } from '../../../contracts/widget';
import { type WordBlock, writeWordFile } from '../../../platform/wordFile';
import { translationsReady } from '../../../shell/core/translations';
import { DocumentSurface } from '../DocumentSurface';
import { FieldValues } from '../fields/FieldValues';
import { readDocument, writeDocument } from '../markup';
import DocumentPage from './DocumentPage';

const token =
  '<span contenteditable="false" data-doc-field="amount" data-doc-dataset="1" data-doc-field-name="金额" data-doc-field-type="2" data-doc-field-aggregate="sum" title="金额（求和）">金额</span>';
const paragraph = `<p>本月订单总额为 ${token}，比上个月<strong>多</strong>，主要来自华东和华南的老客户，他们在季度末集中下单。</p>`;
const row = `<tr>${'<td><p>1 234</p></td>'.repeat(5)}</tr>`;
const table = `<table><tbody>${row.repeat(6)}</tbody></table>`;
const component =
  '<section contenteditable="false" data-doc-component="a" data-component-size="medium"><header draggable="true"><span data-component-title="">图</span></header><div data-component-preview=""><div data-component-chart-mount=""></div></div></section>';
/**
 * Each of the 20 parts has 50 paragraphs, a table of 6 rows by 5 cells and a component: 1000
 * paragraphs and 600 cells in all.
 */
const markup = (paragraph.repeat(50) + table + component).repeat(20);

const dataSets = [
  { id: 1, name: '订单', params: [], fields: [{ o_name: 'amount', name: '金额', data_type: 2 }] },
] as never;
const ask = async () => ({ columns: ['amount'], data: [[5_527_454]] });
/**
 * A frame callback runs before the browser paints. The timeout set within it comes after that, so
 * the promise settles once the frame is done.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

const place = document.createElement('div');
place.className = 'yqt-document-room';
place.style.height = '800px';
document.body.append(place);
// Awaited here so that loading the texts does not count towards the first round.
await translationsReady;

bench('a document of 1000 paragraphs, 20 tables and 20 components opens', {
  run: async () => {
    const surface = new DocumentSurface(place, {
      ...{ markup, widgetData: () => undefined, workspace: () => ({ pages: [], dataSets }) },
      values: new FieldValues(ask, () => dataSets),
    });
    await painted();
    return surface;
  },
  // The same markup as a plain editable element shows what the browser needs by itself. It gives
  // back a destroy of its own because after calls that on either result.
  baseline: async () => {
    const plain = place.appendChild(
      new DOMParser().parseFromString(`<div>${markup}</div>`, 'text/html').body.firstChild as HTMLElement,
    );
    plain.className = 'yqt-document';
    plain.contentEditable = 'true';
    await painted();
    return { destroy: () => plain.remove() };
  },
  after: (surface) => surface.destroy(),
  rounds: 5,
  goal: 'at most 500 ms',
});

/**
 * Read anew after each round, so that every round writes nodes that were never written before.
 */
let doc = readDocument(markup);
bench('it is written out for the first time', {
  run: () => writeDocument(doc),
  after: () => {
    doc = readDocument(markup);
  },
  rounds: 5,
});

/**
 * Keeps the config it is told, as the page around it would, so the cost of rendering again after a
 * change is part of the measure.
 */
function Page() {
  const [config, setConfig] = useState<Json>({ documentHtml: markup });
  const nothing = () => {};
  return createElement(DocumentPage, {
    page: { id: 'd', name: '文档', hidden: false, pageKind: 'analysis_document', config },
    ...{ componentPages: [], dataSets, dataSetsLoading: false, finishing: { current: undefined } },
    ...{ onAddData: nothing, onUndo: nothing, onRedo: nothing, onEditComponent: nothing, onConfigChange: setConfig },
  });
}

figure('a letter typed in its middle, until it is painted; the longest of 40, changes told in between', {
  measure: async () => {
    const root = createRoot(place);
    root.render(createElement(Page));
    while (!place.querySelector('.yqt-document')) await painted();
    await painted();
    // Only paragraphs directly in the document count here, not those in cells, so index 500 is in
    // the middle of the 1000.
    const line = place.querySelectorAll('.yqt-document > p')[500]!;
    line.scrollIntoView();
    place.querySelector<HTMLElement>('.yqt-document')!.focus();
    // The cursor goes behind the third character of the text before the field.
    getSelection()!.collapse(line.firstChild, 3);
    await untilIdle();
    const times: number[] = [];
    // A letter is timed from the moment it was due, not from when its timer fired. If it is due at
    // 1020 ms, starts at 1030 because the page was busy and takes 5, it counts as 15.
    for (let letter = 0, due = performance.now(); letter < 40; letter++) {
      document.execCommand('insertText', false, 'x');
      // Lets waiting microtasks run, mutation observers among them, before the next line forces
      // the layout.
      await Promise.resolve();
      place.getBoundingClientRect();
      times.push(performance.now() - due);
      // Now and then the writer pauses, and goes on in the moment in which what is written is told.
      const pause = letter % 10 === 9 ? 400 : 20;
      // Every tenth letter is followed by 400 ms, the others by 20.
      due = performance.now() + pause;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
    root.unmount();
    // Sorted upwards, index 20 of the 40 times is the upper of the two middle ones, and the last
    // is the longest.
    const sorted = times.toSorted((one, other) => one - other);
    return `${sorted[20]!.toFixed(1)} ms, the longest ${sorted.at(-1)!.toFixed(1)} ms`;
  },
  goal: 'at most 16 ms',
});

const text = {
  type: 'paragraph',
  pieces: [{ type: 'text', text: '本月订单总额为 552.75万', look: { size: 21 } }],
} as const;
const bytes = new Uint8Array(30_000);
const picture = { type: 'picture', picture: { bytes, type: 'png', width: 640, height: 300, alt: '图' } } as const;
const cell = { blocks: [text], columns: 1, rows: 1, isHead: false };
/**
 * 300 lines, 20 paragraphs that share one picture, and 100 rows of 3 cells.
 */
const blocks = [
  ...Array.from({ length: 300 }, () => text),
  ...Array.from({ length: 20 }, () => ({ type: 'paragraph', pieces: [picture] })),
  { type: 'table', columns: [2000, 2000, 2000], rows: Array.from({ length: 100 }, () => [cell, cell, cell]) },
] as unknown as WordBlock[];

bench('a file of 300 paragraphs, 20 pictures and 300 cells', {
  run: () =>
    writeWordFile(
      blocks,
      {
        size: { width: 12_000, height: 16_838 },
        margin: { top: 720, right: 900, bottom: 720, left: 900 },
      },
      { title: '', creator: '' },
    ),
  rounds: 5,
  goal: 'about 145 ms',
});
