/*
 * Tries the parts that pages share in a real browser, where focus, transitions, storage and drag
 * events behave as they do for users. Each test gets a fresh React root with the texts in Chinese,
 * puts a small page into it with `show` and polls the document with `sees`, since rendering ends
 * later than the call. Address and storage outlive a test, so the tests that change them put them
 * back.
 */
import { Select, theme } from 'antd';
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { useTranslation } from 'react-i18next';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useEmbedLayoutOptions } from './embedLayout';
import { feedback } from './feedback';
import { pageRenderer } from './pageRenderer';
import { lazyPage } from './routes';
import { refuseStrayFiles } from './strayFiles';
import { ThemeProvider, useTheme } from './theme';
import { i18n, loadAllTexts, translationsReady } from './translations';

let root: Root;

beforeEach(async () => {
  // The texts must be there before the language is set; an earlier test may have left it at
  // English.
  await translationsReady;
  await i18n.changeLanguage('zh');
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/**
 * The router lives in memory and its one route matches every path, so the real address neither
 * chooses the page nor changes with it. A second call renders into the same root.
 */
function show(page: ReactNode): void {
  const router = createMemoryRouter([{ path: '*', element: page }]);
  root.render(
    <ThemeProvider>
      <RouterProvider router={router} />
    </ThemeProvider>,
  );
}

const sees = (text: string) => vi.waitFor(() => expect(document.body.textContent).toContain(text));

test('a page whose code could not be loaded is tried again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the first call fails. The count of 2 at the end shows that the button calls `load` anew
  // instead of waiting on the rejected promise.
  const load = vi.fn().mockRejectedValueOnce(new Error('offline'));
  load.mockResolvedValue({ default: () => '季度经营看板' });
  show(lazyPage(load));
  await sees('页面出错了');
  document.querySelector('button')?.click();
  await sees('季度经营看板');
  expect(load).toHaveBeenCalledTimes(2);
});

test('a message that comes again while it leaves also goes by itself', async () => {
  show('页面');
  await sees('页面');
  const notice = { content: '没有权限', key: 'refused', duration: 0.1 };
  await new Promise<void>((resolve) => {
    // Closing starts the leaving animation, and one frame later the message is still on its way
    // out. The second call, with the same key, has to land in that moment.
    feedback!.message.error({ ...notice, onClose: () => requestAnimationFrame(() => resolve()) });
  });
  feedback!.message.error(notice);
  await sees('没有权限');
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('没有权限'));
});

test('an action that ends with a message is done before the message has gone', async () => {
  show('页面');
  await sees('页面');
  // The component library's own message calls return a thenable that settles on closing. With a
  // duration of 0 that would never come, so handing it on from `then` would leave this `await`
  // hanging.
  await Promise.resolve().then(() => feedback!.message.success('删除成功', 0));
  await sees('删除成功');
});

test('a message that closes before its first picture leaves the page', async () => {
  show('页面');
  await sees('页面');
  // Stops each transition at its very start, so that its end is never reached. The message must
  // therefore leave without waiting for the end of a transition.
  const holdBack = ({ target }: TransitionEvent) => {
    for (const fading of (target as Element).getAnimations()) {
      fading.pause();
      fading.currentTime = 0;
    }
  };
  document.addEventListener('transitionrun', holdBack);
  onTestFinished(() => document.removeEventListener('transitionrun', holdBack));
  feedback!.message.error({ content: '没有权限', duration: 0.1 });
  await sees('没有权限');
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('没有权限'));
});

test('the Tab key leaves an open list of several choices as they are', async () => {
  const chosen = vi.fn();
  const options = ['华东', '华南'].map((value) => ({ value }));
  show(
    <>
      <Select mode="multiple" aria-label="大区" options={options} onChange={chosen} />
      <button type="button">下一个</button>
    </>,
  );
  await userEvent.click(page.getByRole('combobox', { name: '大区' }));
  // The arrow moves from 华东 to 华南 and Enter chooses it. If Tab also chose the highlighted entry,
  // it would take 华南 out again, and `onChange` would have a second call.
  await userEvent.keyboard('{ArrowDown}{Enter}{Tab}');
  expect(document.activeElement?.textContent).toBe('下一个');
  expect(chosen.mock.calls.map(([values]) => values)).toEqual([['华南']]);
  await expect.element(page.getByRole('combobox')).toHaveAttribute('aria-expanded', 'false');
});

test('a file that is dropped beside its place opens nowhere', () => {
  refuseStrayFiles();
  const [place, beside] = [document.createElement('input'), document.createElement('div')];
  place.type = 'file';
  document.body.append(place, beside);
  const isRefused = (target: Element, type: string) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['x'], 'x.png'));
    // `dispatchEvent` gives false when a listener has cancelled the event, so the negation means
    // refused. This works only with `cancelable`, and `bubbles` lets listeners further up hear of
    // it.
    return !target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  };
  // Both events count: a browser opens a dropped file unless the drop is cancelled, while the file
  // input must keep its own handling of each.
  for (const type of ['dragover', 'drop']) {
    expect([isRefused(place, type), isRefused(beside, type)]).toEqual([false, true]);
  }
});

test('texts follow the language at once, and show in Chinese where English lacks them', async () => {
  // Added to Chinese alone, so that after the change to English this key has to fall back while
  // `baocun` is translated.
  i18n.addResource('zh', 'common', 'onlyChinese', '仅有中文');
  function Page() {
    const { t } = useTranslation('common');
    return `${t('baocun')} ${t('onlyChinese')}`;
  }
  show(<Page />);
  await sees('保存 仅有中文');
  await i18n.changeLanguage('en');
  await sees('Save 仅有中文');
  expect([localStorage.getItem('i18nextLng'), document.documentElement.lang]).toEqual(['en', 'en']);
});

test('a part that opens later has its texts at once, and hides nothing', async () => {
  function Late() {
    return useTranslation('components/resource').t('yidongdao');
  }
  function Page() {
    const [isOpen, setOpen] = useState(false);
    return (
      <button type="button" onClick={() => setOpen(true)}>
        打开 {isOpen && <Late />}
      </button>
    );
  }
  await loadAllTexts();
  show(<Page />);
  await sees('打开');
  // `flushSync` commits the opened part before the next line, which checks without waiting. Had
  // `Late` still to load its texts, they would be missing here; that is why `loadAllTexts` comes
  // first.
  flushSync(() => document.querySelector('button')?.click());
  expect(document.querySelector('button')?.textContent).toBe('打开 移动到');
});

test('skin and dark mode reach the document root and the component library', async () => {
  const seen: string[] = [];
  let appearance: ReturnType<typeof useTheme> | undefined;
  function Page() {
    appearance = useTheme();
    seen.push(theme.useToken().token.colorPrimary);
    return 'ready';
  }
  show(<Page />);
  await sees('ready');
  const root = document.documentElement;
  const read = (name: string) => root.style.getPropertyValue(name);
  const before = read('--qn-color-primary');
  // An unknown name must do no harm: the skin chosen right after it is the one that is applied and
  // stored.
  appearance?.switchSkin('no such skin');
  appearance?.switchSkin('purple');
  // Given false, the toggle ends in dark mode, as the checks below expect; the argument is not the
  // wanted state of dark mode.
  appearance?.toggleDarkMode(false);
  await vi.waitFor(() => expect(root.dataset).toMatchObject({ skin: 'purple', theme: 'dark' }));
  expect(read('--qn-color-primary')).not.toBe(before);
  // `seen` holds the library's colour at each render, so its last entry must match the variable on
  // the root.
  expect(read('--ant-color-primary')).toBe(seen.at(-1));
  expect(new Set(seen).size).toBeGreaterThan(1);
  expect([localStorage.getItem('theme_skin'), localStorage.getItem('theme_dark')]).toEqual(['purple', 'true']);
  localStorage.clear();
});

test('what an address hides before its route stays hidden on the pages that follow', async () => {
  const Page = () => JSON.stringify(useEmbedLayoutOptions());
  const address = location.href;
  history.replaceState(history.state, '', '?hide_header=1');
  show(<Page />);
  await sees('"hideHeader":true,"hideSidebar":false');
  history.replaceState(history.state, '', address);
  // Unmounts the page, so that the option found next can't come from the state of a component that
  // stayed mounted.
  root.render(null);
  show(<Page />);
  await sees('"hideHeader":true');
  root.render(null);
  sessionStorage.clear(); // as in another tab
  show(<Page />);
  await sees('"hideHeader":false');
});

test('scripts of older pages render twice into one container, and unmount it', async () => {
  const container = document.body.appendChild(document.createElement('div'));
  // Nothing has been rendered into the container yet, so there is nothing to unmount; after the
  // two renders the same call gives true.
  expect(pageRenderer.unmountComponentAtNode(container)).toBe(false);
  pageRenderer.render(<b>一</b>, container);
  pageRenderer.render(<b>二</b>, container);
  await vi.waitFor(() => expect(container.innerHTML).toBe('<b>二</b>'));
  expect([pageRenderer.findDOMNode(container), pageRenderer.findDOMNode({})]).toEqual([container, null]);
  expect(pageRenderer.unmountComponentAtNode(container)).toBe(true);
  await vi.waitFor(() => expect(container.innerHTML).toBe(''));
});

test('what another window chooses shows here too', async () => {
  show('ready');
  await sees('ready');
  // A browser sends the `storage` event to the other documents of an origin, not to the one that
  // writes. The empty frame shares this page's storage, so writing through it looks like another
  // window.
  const otherWindow = document.body.appendChild(document.createElement('iframe')).contentWindow;
  otherWindow?.localStorage.setItem('theme_dark', 'true');
  otherWindow?.localStorage.setItem('theme_skin', 'orange');
  otherWindow?.localStorage.setItem('i18nextLng', 'en');
  const root = document.documentElement;
  await vi.waitFor(() => expect([root.dataset.theme, root.dataset.skin, root.lang]).toEqual(['dark', 'orange', 'en']));
  localStorage.clear();
});
