/*
 * Measures the longest time the page is blocked while the viewer takes in a large JSON text. The
 * viewer is mounted with an empty object and given a second to settle, so that its own start
 * doesn't count; only then are long tasks observed and the value swapped.
 */
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { figure } from '../../../../e2e/kit/bench';
import { ThemeProvider } from '../../core/theme';
import { i18n, translationsReady } from '../../core/translations';
import { Editor } from './Editor';

figure('the page is busy at a stretch while the viewer shows a JSON text of 20 MB', {
  async measure() {
    await translationsReady;
    await i18n.loadNamespaces('components/codeEditor');
    const row = (id: number) => ({ id, name: `第 ${id} 行`, amount: id * 1.5, note: 'x'.repeat(24) });
    const value = JSON.stringify(Array.from({ length: 250_000 }, (_, id) => row(id)));
    const box = document.body.appendChild(document.createElement('div'));
    const root = createRoot(box);
    const show = (text: string) =>
      root.render(createElement(ThemeProvider, null, createElement(Editor, { value: text })));
    show('{}');
    await new Promise((resolve) => setTimeout(resolve, 1000));
    // Browsers report long tasks only above 50 ms, so zero at the end means that none was seen.
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ entryTypes: ['longtask'] });
    show(value);
    while (!box.textContent?.includes('"name": "第 0 行"')) await new Promise((resolve) => setTimeout(resolve, 50));
    // Entries arrive some time after their task; disconnecting at once would lose the last ones.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
    root.unmount();
    return `${longest ? `${Math.round(longest)} ms` : 'below 50 ms'} for ${Math.round(value.length / 1e6)} MB`;
  },
  goal: 'at most 50 ms',
});
