/**
 * The assistants that stand in other pages: `?panel=designer`, "right", "embed" or "chat", with `&theme=dark&lang=en`.
 */
import '../../../renderer/index.css';
import './assistants.css';
import { Suspense, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { createHashRouter, RouterProvider } from 'react-router';
import { BaseAiPanel, ChatPanel, EmbedChat, RightContent } from '../../../renderer/agent';
import { restoreIdentity } from '../../../renderer/shell/core/identity';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady } from '../../../renderer/shell/core/translations';

const query = new URLSearchParams(location.search);
// The token must be stored before restoreIdentity runs on the next line, and the identity is
// awaited so that the panels start with it.
sessionStorage.setItem('token', import.meta.env.VITE_SAMPLE_TOKEN);
await restoreIdentity();
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
// Nothing is rendered until the translations are loaded and the language is chosen.
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

/**
 * The text area and the panel work on the same state: the panel reads the code through
 * getCurrentCode and replaces it through onCodeGenerated. The getter is made anew on each render,
 * so it gives the text as last rendered, including what was typed by hand.
 */
function Designer() {
  const [code, setCode] = useState('select region, sum(amount) as amount\nfrom sales\ngroup by region');
  return (
    <>
      <textarea aria-label="SQL" value={code} onChange={({ target }) => setCode(target.value)} />
      <BaseAiPanel
        visible
        scope="sql_editor"
        title="AI SQL 助手"
        placeholder="描述你需要的SQL查询..."
        codeLanguage="sql"
        resources={[{ type: 'datasource', id: 1, name: '当前数据源' }]}
        contextBadge="销售明细"
        showUploadDict
        getCurrentCode={() => code}
        onCodeGenerated={setCode}
      />
    </>
  );
}

/**
 * The button changes just the `visible` property. RightContent stays mounted while hidden, so
 * state that it holds itself is not lost by closing it.
 */
function BesidePage() {
  const [isVisible, setVisible] = useState(true);
  return (
    <>
      <section>
        <button type="button" onClick={() => setVisible(!isVisible)}>
          AI
        </button>
      </section>
      <RightContent visible={isVisible} />
    </>
  );
}

const employee = { id: 'de-2', name: '财务制度顾问', nickname: '阿算', position: '财务共享' };
/**
 * These are descriptions of elements; a component starts to run only when its entry is picked and
 * rendered below.
 */
const panels: Record<string, React.ReactNode> = {
  designer: <Designer />,
  right: <BesidePage />,
  embed: <EmbedChat accessToken="embed-demo" origin={location.origin} employee={employee} />,
  chat: <ChatPanel />,
};

/**
 * The panel is read once from the query, while the router works on the hash. The path `*` matches
 * any route, so a panel that navigates stays on the page. An unknown name leaves main empty.
 */
const router = createHashRouter([{ path: '*', element: <main>{panels[query.get('panel') ?? 'designer']}</main> }]);
createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <RouterProvider router={router} />
    </Suspense>
  </ThemeProvider>,
);
