import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { LEAVE_WORK } from '../bridge/leaveWork';
import { version } from '../package.json';
import { registerAllIpc } from './channels';
import { createBroadcast } from './channels/broadcast';
import { AppWindows } from './host/AppWindows';
import { CacheManager } from './host/CacheManager';
import { ChildWindows } from './host/ChildWindows';
import { createAgentRuntime } from './host/createAgentRuntime';
import { FileAccess } from './host/FileAccess';
import { LocalSpaces } from './host/LocalSpaces';
import { NetworkMonitor } from './host/NetworkMonitor';
import { SecureStore } from './host/SecureStore';
import { ServerManager } from './host/ServerManager';
import { SettingsStore } from './host/SettingsStore';
import { type HostText, systemLanguage, translate } from './host/texts';
import { VersionChecker } from './host/VersionChecker';
import { AGENT_START_DELAY_MS, FOLDER_PATIENCE_MS, LEAVE_PATIENCE_MS, QUIT_PATIENCE_MS } from './limits';
import { KeyValueStore } from './platform/keyValueStore';
import { UserFiles } from './platform/UserFiles';
import { flags, installation, isCheckout, logo, starting } from './start';

const { userDataDir } = flags;
const platform = await starting;
// The client that runs for this folder has come forward.
if (!platform) process.exit();

// The parts of the host, each with what it needs of the others

const openStore = (name: string) => new KeyValueStore(join(userDataDir, `${name}.json`));
const broadcast = createBroadcast(platform);
const servers = new ServerManager(openStore('servers'), (entry) => broadcast('server:changed', entry));
const secrets = new SecureStore({
  store: openStore('secrets'),
  encryption: platform,
  servers,
});
const ownSpace = join(userDataDir, 'local-space');
const keepsToItself = isCheckout || flags.ownUserDataDir;
const settings = new SettingsStore(
  openStore('settings'),
  keepsToItself ? [ownSpace] : [join(installation, 'local-space'), ownSpace],
);
const say = (text: string) => translate(text, String(settings.get('language') ?? systemLanguage()));
const userFiles = new UserFiles({
  roots: () => [...settings.getLocalSpaces().map(({ path }) => path), userDataDir],
  patienceMs: FOLDER_PATIENCE_MS,
  silenceText: (folder) => `文件夹没有响应，所在的网络驱动器可能已断开: ${folder}`,
});
const spaces = new LocalSpaces(settings, userFiles, (change) => broadcast('localSpace:treeChanged', change));
const files = new FileAccess(platform, spaces, userFiles);
const cache = new CacheManager(openStore('cache'), join(userDataDir, 'cache'));
const network = new NetworkMonitor(servers, (online) => broadcast('network:statusChanged', online));
const versions = new VersionChecker(servers, version);
const children = new ChildWindows(platform, servers, endUnlessSeen);
const agent = createAgentRuntime({
  platform,
  servers,
  secrets,
  settings,
  userFiles,
  clientVersion: version,
  pythonHomes: [installation],
  broadcast,
  say,
  bringForward: () => {
    for (const window of platform.getWindows()) void window.show();
    showCurrent();
  },
});
const isLoggedIn = () => secrets.getToken() !== undefined;
const windows = new AppWindows({
  platform,
  store: openStore('window'),
  version,
  isDark: () => settings.get('theme_dark') === true,
  isLoggedIn,
  onHidden: endUnlessSeen,
  onMainLoaded: async (main) => versions.notifyRenderer(main, await versions.checkForUpdates()),
});
const requests = registerAllIpc(
  { platform, broadcast, secrets, files, servers, children, versions, cache, network, settings, spaces, agent, say },
  {
    openLoginWindow: logOut,
    completeLogin: (loginWindow, payload) => {
      agent.userEventBus.start();
      return windows.completeLogin(loginWindow, payload);
    },
    isChildWindow: (window) => children.isChildWindow(window),
    hideWindow: (window) => windows.hide(window),
    openWindow: (opener, address, features) => void children.decideOpen({ opener, address, features }),
    quit,
  },
);

// Start-up

let quitting: Promise<void> | undefined;

platform.setHandlers({
  getServerAddress: (id) => (id ? servers.getList().find((entry) => entry.id === id) : servers.getActive())?.url,
  onRequest: (sender, channel, args) => requests.answer(sender, channel, args),
  onOpen: (request) => children.decideOpen(request),
  onPopup: (popup) => children.register(popup),
});
platform.on('activate', showCurrent);
platform.on('browserGone', restartBrowser);
platform.on('upload', (progress) => broadcast('network:uploadProgress', progress));
for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(signal, quit);
// One failed step is no reason to end the user's work.
process.on('unhandledRejection', logFailure);
process.on('uncaughtException', logFailure);

attempt(() => flags.server && servers.use(flags.server));
servers.onActiveChanged(() => {
  void network.check();
  if (windows.isMainOpen() && !isLoggedIn()) void logOut(); // the login was at another server
});
windows.createSplashWindow();
if (isLoggedIn()) agent.userEventBus.start();
showCurrent();

const trayEntry = (text: HostText, onClick: () => void) => ({ label: () => say(text), onClick });
platform.createTray({
  icons: [logo],
  tooltip: 'Movara',
  menu: [trayEntry('显示主窗口', showCurrent), 'separator', trayEntry('退出', quit)],
  onClick: () => void windows.toggleCurrent().catch(logFailure),
});
network.start();
attempt(() => cache.prune());
attempt(() => settings.getClientDeviceName());
attempt(() => spaces.syncLocalSpaceWatchers());
const agentStart = setTimeout(async () => {
  await agent.automationScheduler
    .start()
    .catch((error) => console.error('[Main] AutomationScheduler 启动失败:', error));
  agent.localToolWorker.start();
}, AGENT_START_DELAY_MS);

function showCurrent(): void {
  windows.showCurrent().catch(logFailure);
}

async function logOut(): Promise<void> {
  agent.userEventBus.stop();
  try {
    secrets.removeToken();
  } catch (error) {
    logFailure(error);
  }
  await children.closeAll();
  await windows.loadLoginWindow(true);
  // The browser keeps pictures to which the server has sent it elsewhere, for whoever comes next.
  await platform?.getWindows()[0]?.clearCache().catch(logFailure);
}

async function restartBrowser(): Promise<void> {
  if (quitting) return;
  console.error('[Main] The browser has ended by itself; it is started again');
  try {
    await platform?.restartBrowser();
    showCurrent();
  } catch (error) {
    logFailure(error);
    await quit();
  }
}

/** Where no tray icon would bring a hidden window back, the client ends with the last one that is seen. */
async function endUnlessSeen(): Promise<void> {
  if (await platform?.hasTray()) return;
  if (!platform?.getWindows().some((window) => window.isVisible())) await quit();
}

function quit(): Promise<void> {
  quitting ??= end();
  return quitting;
}

async function end(): Promise<void> {
  platform?.leave();
  await leaveWork();
  const hasAllEnded = await endWork().catch(logFailure);
  await platform?.stop().catch(logFailure);
  // Node waits for its file calls and threads, also for those that wait for a drive that no longer answers.
  const calls = process.getActiveResourcesInfo().some((kind) => kind.startsWith('FSReq'));
  if (calls || !hasAllEnded) process.kill(process.pid, 'SIGKILL');
  process.exit();
}

/** What is not saved in the windows waits there for the next start. */
async function leaveWork(): Promise<void> {
  const leave = `dispatchEvent(new Event(${JSON.stringify(LEAVE_WORK)})); 0`;
  const pages = platform?.getWindows().map((window) => window.run(leave).catch(() => {})) ?? [];
  await Promise.race([Promise.all(pages), wait(LEAVE_PATIENCE_MS)]);
}

/** Ends all that works for the user; the windows go last. False when some of it doesn't end in time. */
async function endWork(): Promise<boolean> {
  clearTimeout(agentStart);
  agent.userEventBus.stop();
  agent.automationScheduler.stop();
  network.stop();
  windows.close();
  cache.close();
  // Tools that end now still look at what they have made.
  const ends = Promise.all([agent.localToolWorker.stop(), spaces.stop()])
    .finally(() => userFiles.stop())
    .then(() => true);
  return Promise.race([ends, wait(QUIT_PATIENCE_MS, false)]);
}

/** A full disk refuses some steps of the start, and the others must follow all the same. */
function attempt(step: () => unknown): void {
  try {
    step();
  } catch (error) {
    logFailure(error);
  }
}

/** What the system refuses, such as a write to a full disk, says in one line what is wrong. */
function logFailure(error: unknown): void {
  console.error('[Main]', error instanceof Error && 'syscall' in error ? error.message : error);
}
