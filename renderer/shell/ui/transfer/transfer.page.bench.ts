/*
 * Measures how long the tree takes to put its first rows into the page, with theme and
 * translations in place.
 */
import { createElement } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { bench } from '../../../../e2e/kit/bench';
import { ThemeProvider } from '../../core/theme';
import { i18n, translationsReady } from '../../core/translations';
import { TreeContent } from './TreeContent';

/**
 * 100 folders with 49 items each: 100 + 100 * 49 = 5000 nodes.
 */
const treeData = Array.from({ length: 100 }, (_, folder) => ({
  key: `f${folder}`,
  title: `文件夹 ${folder}`,
  children: Array.from({ length: 49 }, (_, item) => ({ key: `${folder}/${item}`, title: `表 ${folder}/${item}` })),
}));

bench('a tree of 5000 nodes opens', {
  async run() {
    await translationsReady;
    await i18n.loadNamespaces('components/dataTransfer');
    const box = document.body.appendChild(document.createElement('div'));
    const root = createRoot(box);
    // `flushSync` makes React finish the DOM before the check below; a plain `render` returns
    // earlier.
    flushSync(() =>
      root.render(createElement(ThemeProvider, null, createElement(TreeContent, { treeData, height: 360 }))),
    );
    if (!box.querySelector('.ant-tree-treenode')) throw new Error('No tree');
    return () => {
      root.unmount();
      box.remove();
    };
  },
  after: (close) => close(),
  goal: 'at most 100 ms',
});
