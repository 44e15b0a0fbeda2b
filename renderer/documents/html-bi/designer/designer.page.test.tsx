/*
 * Plays through one session in a browser, with a server that only echoes what it is sent: two
 * texts are written, one good and one bad, and saved twice with the keyboard. A bad text must hold
 * back only itself.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { HtmlBiReport } from '../../../services/htmlBi';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { HtmlBiDesigner } from './HtmlBiDesigner';

test('a text that is still being written counts as unsaved, and Ctrl+S takes over all that are well formed', async () => {
  const components = { total: { kind: 'value', view: { renderer: 'text' }, query: {} } };
  const report = { id: 4, name: '简报', setting: { page: { body_html: '' }, components }, content_hash: '1' };
  const calls = fakeServer({ 'PATCH /api/yqt/report/4/': ({ body }) => ({ ...report, ...(body as object) }) });
  show(<HtmlBiDesigner report={report as unknown as HtmlBiReport} />);
  const write = async (label: string, text: string) => {
    await userEvent.click(page.getByRole('textbox', { name: label }));
    await userEvent.keyboard(`{Control>}a{/Control}{Delete}${text}`);
  };
  const state = page.getByText(/^(已保存|未保存)$/).first();
  await expect.element(state).toHaveTextContent('已保存');
  await write('页面样式（CSS）', 'b');
  // The keyboard syntax types "[[" as a single "[". The message expected further down is that for
  // an array: valid JSON, but no record.
  await write('交互', '[[');
  await expect.element(state).toHaveTextContent('未保存');
  // Leaves the panel with the texts, so the drafts have to outlive it to be saved.
  await page.getByRole('button', { name: 'total' }).click();
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.element(page.getByText('“交互”里有错误，改正后才能保存')).toBeVisible();
  const saved = () =>
    calls.filter(({ method }) => method === 'PATCH').map(({ body }) => (body as HtmlBiReport).setting);
  // Exactly one request so far, with the good text in it.
  expect(saved()).toMatchObject([{ page: { css: 'b' } }]);
  await page.getByRole('button', { name: /^页面/ }).click();
  await expect.element(page.getByText('交互必须是 JSON 对象')).toBeVisible();
  await write('交互', '{{');
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.element(state).toHaveTextContent('已保存');
});
