/*
 * Draws artifact cards and the employee avatar in a real browser page and finds them by role and
 * text, as a user would. Each test gets a root of its own, which is unmounted afterwards.
 */
import { Suspense } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ThemeProvider } from '../../shell/core/theme';
import { i18n, translationsReady } from '../../shell/core/translations';
import type { HtmlBiArtifact } from '../core/types';
import { ConversationEmployeeAvatar } from './ConversationEmployeeAvatar';
import { HtmlBiCard } from './HtmlBiCard';

let root: Root;
beforeEach(async () => {
  // The tests look for Chinese labels, so the translations must be there and the language set
  // before anything is drawn.
  await translationsReady;
  await i18n.changeLanguage('zh');
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => root.unmount());

const show = (view: React.ReactNode) =>
  root.render(
    <ThemeProvider>
      <Suspense>{view}</Suspense>
    </ThemeProvider>,
  );

const artifact: HtmlBiArtifact = {
  type: 'html_bi_artifact',
  id: 'h',
  artifact_id: 'h',
  name: '华东销售页',
  status: 'draft',
};

test('a card opens its artifact; a discarded one can’t', async () => {
  const onExpand = vi.fn();
  // Three cases side by side: a draft that can be opened, a discarded one without a name, and one
  // without any id or handler.
  show(
    <>
      <HtmlBiCard artifact={{ ...artifact, created_at: '2025-03-01T02:05:00' }} onExpand={onExpand} />
      <HtmlBiCard artifact={{ ...artifact, name: '', status: 'discarded' }} onExpand={onExpand} isExpanded />
      <HtmlBiCard artifact={{ ...artifact, id: '', artifact_id: '', name: '无标识' }} />
    </>,
  );
  await page.getByRole('button', { name: '打开会话产物：华东销售页' }).click();
  // The whole list of calls is compared, so a second call or a further argument would fail too.
  expect(onExpand.mock.calls).toEqual([[expect.objectContaining({ id: 'h' })]]);
  await expect.element(page.getByText('草稿 · 2025/3/1 02:05')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '未命名 HTML BI' })).toBeDisabled();
  // Only the first two cards are buttons, the disabled one included; the third adds none.
  expect(page.getByRole('button').elements()).toHaveLength(2);
});

test('an employee without a picture shows an initial, with name and position on hover', async () => {
  show(
    <ConversationEmployeeAvatar
      employee={{ id: 1, name: '财务制度顾问', nickname: '阿算', position: '财务共享', avatar: '/none.png' }}
    />,
  );
  // The nickname goes before the name: the initial is 阿, not 财.
  const avatar = page.getByRole('img', { name: '阿算' }).first();
  await expect.element(avatar).toHaveTextContent('阿');
  expect(avatar.element().getBoundingClientRect().width).toBe(16);
  await avatar.hover();
  await expect.element(page.getByText('阿算 · 财务共享')).toBeVisible();
});
