/** `#/forms`, `#/rules`, `#/links` and `#/conditions`, with `?theme=dark&lang=en` before the "#", `size=5000` for long ones, `page=5000` for long pages. */
import '../../../renderer/index.css';
import { Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import { createHashRouter, Navigate } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady } from '../../../renderer/shell/core/translations';
import { ConditionsPage } from './ConditionsPage';
import { FormsPage } from './FormsPage';
import { createFormStore } from './formStore';
import { LinksPage } from './LinksPage';
import { RulesPage } from './RulesPage';

const query = new URLSearchParams(location.search);
/**
 * One size serves two pages: the number of forms in the store and the number of rules in the list.
 */
const size = Number(query.get('size') ?? 60);
// Set before the first render, like the language below, so the pages start with both in place.
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

/**
 * The elements are made once, outside any component, so there is a single form store: changes to
 * its folders survive a visit to another page and are lost on a reload. An unknown path is
 * replaced by /forms, so the back button does not return to it.
 */
const router = createHashRouter([
  { path: '/forms', element: <FormsPage store={createFormStore(size)} /> },
  { path: '/rules', element: <RulesPage size={size} pageSize={Number(query.get('page') ?? 20)} /> },
  { path: '/links', element: <LinksPage /> },
  { path: '/conditions', element: <ConditionsPage /> },
  { path: '*', element: <Navigate to="/forms" replace /> },
]);
createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <RouterProvider router={router} />
    </Suspense>
  </ThemeProvider>,
);
