/*
 * Times the building and layout of twenty rich text boxes, each with a heading, a paragraph and
 * ten table rows.
 */
import { bench } from '../../../e2e/kit/bench';
import { LmRichText } from './LmRichText';

const row = '<tr><td style="border: 1px solid">华东</td><td>120</td></tr>';
const value = `<h2>标题</h2><p style="color: red">正文 <b>重点</b></p><table>${row.repeat(10)}</table>`;

let boxes: LmRichText[] = [];

bench('twenty boxes with a text and a table', {
  run: () => {
    boxes = Array.from({ length: 20 }, () => new LmRichText(document.body, { value }));
    // Forces the layout now, so that it counts in the measured time.
    document.body.getBoundingClientRect();
  },
  after: () => {
    for (const box of boxes.splice(0)) box.destroy();
  },
  goal: 'at most 100 ms',
});
