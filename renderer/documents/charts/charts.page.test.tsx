/*
 * Checks in a real browser how charts in answers are read and drawn. The first tests feed function
 * texts to buildNumberFormatter and compare the labels, or expect undefined where none can be
 * built. One then passes a whole configuration through readAnswerChart, and the last ones render
 * InlineChart and look for its canvas, its failure message and the question before a link opens.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chartshow } from '../../charts/core/base/chartshow';
import { fakeServer, show } from '../../shell/ui/testUi';
import { readAnswerChart } from './chartConfig';
import { buildNumberFormatter, isFunctionText } from './formatters';
import InlineChart from './InlineChart';

/**
 * The inner backticks and placeholders are escaped, so this stays the source text of a function
 * that has template literals of its own.
 */
const BY_SIZE = `v => v.value >= 1e8 ? \`\${v.value / 1e8}亿\` : v.value > 1e4 ? \`\${v.value / 1e4}万\` : v.value`;

// Each row is a function text, the payload and the expected label. Where the text only divides,
// the unit is added: 123456 / 10000 gives 12.3456, and the divisor 10000 adds 万. A label that
// already has other characters, like 2.5%, gets none. From a list the last number counts, and
// payloads that are no number, like "-", come back as they are.
test.each([
  [BY_SIZE, 5_527_454, '552.7454万'],
  [BY_SIZE, 400, '400'],
  ["value => value > 9999 ? value / 1e4 + '万' : value.toFixed(0)", 12_345, '1.2345万'],
  ["p => p.name + ': ' + p.value / 1e4 + '万'", { name: '华东', value: 50_000 }, '华东: 5万'],
  ["value => value.toLocaleString() + '万元'", 120, '120万元'],
  ["value => value > 999 ? value / 1000 + 's' : value + 'ms'", 400, '400ms'],
  [`p => \`{a|\${p.name}}\\n{b|\${p.value / 1e4}}{c|万}\``, { name: '华东', value: 50_000 }, '{a|华东}\n{b|5}{c|万}'],
  [`value => \`\${value / 1000}s\``, 400, '0.4s'],
  ["function (value) { return (value / 100).toFixed(1) + '%'; }", 250, '2.5%'],
  ['function (params) { return Number(params.value) / 10000 }', { value: 123456 }, '12.3456万'],
  ["v => { const w = v.value / 1e8; return w + '\\u4ebf' }", [12, 340_000_000], '3.4亿'],
  ['(value) => value * 100 + "%"', 0.07, '7%'],
  ["value => '约' + (value > 9 ? value * 3 : value / 2).toFixed(1) + ''", 5, '约2.5'],
  ["p => -p.value + '人, ' + (100 - p.value) + '%'", 45, '-45人, 55%'],
  ["p => p.percent + '%' + '\\n' + p.value.toLocaleString()", { percent: 30, value: 1250 }, '30%\n1,250'],
  [
    "function (v) { var w = v.value[1] / 1e4; if (w > 1e4) { return w / 1e4 + '亿' } return w + '万' }",
    { value: [7, 340_000_000, 5] },
    '3.4亿',
  ],
  ["(value, place) => place % 2 ? '' : value", 5, '5'],
  ['value => value / 1000', '-', '-'],
  ['value => value / 3', 'abc', 'abc'],
])('%s writes %j as "%s"', (text, value, shown) => {
  expect(isFunctionText(text)).toBe(true);
  expect(buildNumberFormatter(text)?.(value)).toBe(shown);
});

// These fail at different stages. The loop, the function within a function and the text of some
// 40,000 characters are turned down before compiling. Division by zero passes that check, but the
// trial run with the value 1 writes Infinity, which is refused as a label.
test.each([
  'function (value) { return value / 0 }',
  'function (value) { return new Date(value * 1000).getFullYear() }',
  'function (value) { return value.slice(0, 4) }',
  "value => { for (const one of '1234') value += one; return value }",
  `value => ${'value + '.repeat(5000)}1`,
  "p => ['a', 'b'].map(one => one + p.value).join()",
  "function (value) { fetch('//evil.example/' + value) }",
])('%s is nothing that can be built anew', (text) => {
  expect(buildNumberFormatter(text)).toBeUndefined();
});

test('thousands of an English reader have no Chinese unit', () => {
  const language = chartshow.getLang();
  // The language is shared by the whole module, so it is put back even when the expectation fails.
  onTestFinished(() => chartshow.setLang(language));
  chartshow.setLang('en');
  // 5,527,454 / 1000 is written as 5527.5, which is 0.046 from the exact quotient. With one
  // decimal up to 0.051 is allowed, so the label counts as the bare value and gets the K of the
  // divisor 1000.
  expect(buildNumberFormatter('value => (value / 1000).toFixed(1)')?.(5_527_454)).toBe('5527.5K');
});

test('a configuration is read as texts and numbers, and stays as it was', () => {
  const code = 'function (value) { return value / 1000 }';
  const config = {
    title: { text: 'T', link: 'javascript:alert(1)' },
    tooltip: { formatter: '<img src=x onerror=alert(1)>{b}<br/>{c}' },
    xAxis: [{ axisLabel: { formatter: code }, name: 'A => B', max: code }],
    yAxis: { axisLabel: { rich: { a: { formatter: code } }, formatter: '{value} 元' } },
    series: [
      {
        label: { formatter: code },
        tooltip: { formatter: code },
        symbolSize: 'point => point[2]',
        symbol: 'image://https://evil.example/?1',
      },
      { symbol: 'image://data:image/png;base64,AA==', markPoint: { image: '//evil.example' } },
    ],
  };
  // Taken before the call, because the formatters are rewritten in place and only the copy inside
  // readAnswerChart keeps the caller's object unchanged.
  const before = JSON.stringify(config);
  const { option, links } = readAnswerChart(config);
  expect(JSON.stringify(config)).toBe(before);
  // The text ends in a space because title and subtitle are joined with one, and this title has no
  // subtitle.
  expect([...links]).toEqual([[0, { address: 'javascript:alert(1)', text: 'T ' }]]);
  // This match lets extra members pass, so it can't show that max, symbolSize or the foreign
  // pictures were removed; the last expectation does.
  expect(option).toMatchObject({
    tooltip: { formatter: '{b}\n{c}', renderMode: 'richText' },
    xAxis: [{ axisLabel: { formatter: expect.any(Function) }, name: 'A => B' }],
    yAxis: { axisLabel: { formatter: '{value} 元' } },
    series: [
      { label: { formatter: expect.any(Function) }, tooltip: {} },
      { symbol: 'image://data:image/png;base64,AA==' },
    ],
  });
  // JSON leaves out real functions, so the formatters built here don't show up. A match would be
  // function text or a foreign address that stayed in the option.
  expect(JSON.stringify(option)).not.toMatch(/evil|function|point =>/);
});

test('a chart is drawn in its answer, and one that can’t be says so', async () => {
  fakeServer({});
  show(
    <>
      <InlineChart config={{ xAxis: { data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [1] }] }} />
      <InlineChart config={{ series: [{ type: 'bar', data: [1] }] }} />
    </>,
  );
  // The engine and the drawing code load asynchronously, so the canvas is polled for. The second
  // chart has bars but no axes; it is the one expected to fail.
  await expect.poll(() => document.querySelectorAll('canvas').length).toBeGreaterThan(0);
  await expect.element(page.getByText('图表没有画出来。')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '重试' })).toBeVisible();
});

// The spacer of 500 pixels in a box of 200 puts the chart 300 pixels below the visible part,
// within the 600 at which drawing starts.
test('a chart is drawn before its reader has scrolled to it', async () => {
  fakeServer({});
  show(
    <div style={{ height: 200, overflow: 'auto' }}>
      <div style={{ height: 500 }} />
      <InlineChart config={{ xAxis: { data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [1] }] }} />
    </div>,
  );
  await expect.poll(() => document.querySelectorAll('canvas').length).toBeGreaterThan(0);
});

test('the title of a chart leads to another site when its reader agrees', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // The large text in the top left corner makes sure that the click at 30, 25 lands on the title,
  // which is painted on the canvas and is no element to look up.
  const title = { text: '销售额', link: 'https://a.example/?total=1399', left: 0, top: 0, textStyle: { fontSize: 40 } };
  show(<InlineChart config={{ title, xAxis: { data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [1] }] }} />);
  // The click handler is set in the same task that draws, so it is there once the canvas can be
  // seen.
  await expect.poll(() => document.querySelector('canvas')).not.toBeNull();
  await userEvent.click(document.querySelector('canvas')!, { position: { x: 30, y: 25 } });
  await expect.element(page.getByText(title.link)).toBeVisible();
  // The click alone only shows the address. The window may open no earlier than the reader's
  // consent, which this test never gives.
  expect(open).not.toHaveBeenCalled();
});
