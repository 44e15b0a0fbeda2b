/** The entry of every page. */
import 'antd/dist/antd.css'; // before our own sheets, which go further
import './shell/core/idleTime';
import './shell/core/randomIds'; // before whatever makes ids as it loads
import dayjs from 'dayjs';
import 'dayjs/locale/zh-cn';
import { Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import { publishPageGlobals } from './globals';
import { desktopBridge } from './shell/core/bridge';
import { restoreClientLayout } from './shell/core/clientLayout';
import { restoreIdentity } from './shell/core/identity';
import { keepFocus } from './shell/core/keepFocus';
import { findOpenWindows } from './shell/core/leftWork';
import { setRoutes } from './shell/core/routes';
import { httpConfig } from './shell/core/service';
import { refuseStrayFiles } from './shell/core/strayFiles';
import { ThemeProvider } from './shell/core/theme';
import LoginWindow from './shell/frame/login/LoginWindow';
import { mendSpokenNames } from './shell/ui/spokenNames';
import './index.css';

// The login window opens first and opens fast: it is all in one file, and loads nothing of the other pages.
async function loadApplication() {
  if (desktopBridge()?.window.kind === 'login') return LoginWindow;
  setRoutes((await import('./shell/frame/routes')).routes);
  return (await import('./shell/frame/MainWindow')).default;
}

async function bootstrap(): Promise<void> {
  // All that is needed comes first: once the page has shown an empty place, it would leave that for 300 ms.
  const [Application] = await Promise.all([loadApplication(), httpConfig.init(), restoreIdentity(), findOpenWindows()]);
  restoreClientLayout();
  refuseStrayFiles();
  mendSpokenNames();
  keepFocus();
  publishPageGlobals();
  dayjs.locale('zh-cn');
  createRoot(document.getElementById('root')!).render(
    <ThemeProvider>
      <Suspense>
        <Application />
      </Suspense>
    </ThemeProvider>,
  );
}

// A page of others may lead its frame on to the client. There it would have the reader's login, and clicks of his that were
// meant for the page around it.
if (!window.frameElement?.hasAttribute('sandbox')) void bootstrap();
