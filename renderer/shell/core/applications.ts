/** The user's applications, and the tab and log state that each application's page comes back to. */
import { KR_BASE, pathOf, service, YBI_BASE } from './service';
import { onLogout } from './session';
import { type AppState, addSlice } from './store';

export interface Application {
  id: string | number;
  name: string;
  icon?: string;
  [field: string]: unknown;
}

export interface ApplicationTab {
  appid: string;
  tabkey: string;
  logParams: Record<string, unknown>;
}

declare module './store' {
  interface AppState {
    apps: { list: Application[]; loading: boolean };
    project: { tabs: ApplicationTab[] };
  }
}

const apps = addSlice('apps', { list: [], loading: false });
const project = addSlice('project', { tabs: [{ appid: '0', tabkey: '1_0', logParams: {} }] });
onLogout(apps.reset);
onLogout(project.reset);

export const selectApps = (state: AppState) => state.apps.list;
export const selectApplicationTabs = (state: AppState) => state.project.tabs;

export async function fetchApps(): Promise<void> {
  apps.set({ loading: true });
  try {
    const reply = await service.get<Application[] | { results: Application[] }>(`${YBI_BASE}/apps/`);
    apps.set({ list: Array.isArray(reply) ? reply : (reply?.results ?? []) });
  } finally {
    apps.set({ loading: false });
  }
}

/** An application whose actions the flow service can run. */
export interface IntegrationApp {
  key: string;
  label: string;
  image?: string;
  description?: string;
  help_url?: string;
  /** Absent when the application needs no account. */
  authentication?: { auth_type: string };
  /** Whether somebody has an account there. */
  installed?: boolean;
  /** When the right to use it ends; absent when it doesn't. */
  expire_time?: string;
}

export const getAppList = (query: { p: number; count: number }) =>
  service.get<{ results: IntegrationApp[] }>(`${KR_BASE}/app/`, { params: query });

export const getAppByKey = (name: string, version?: string) =>
  service.get<IntegrationApp>(pathOf`${KR_BASE}/app/${name}/`, { params: { version } });

function changeTab(appid: string, change: (tab: ApplicationTab) => ApplicationTab, added: ApplicationTab): void {
  project.set(({ tabs }) => ({
    tabs: tabs.some((tab) => tab.appid === appid)
      ? tabs.map((tab) => (tab.appid === appid ? change(tab) : tab))
      : [...tabs, added],
  }));
}

export function changeTabkey({ appid, tabkey }: Pick<ApplicationTab, 'appid' | 'tabkey'>): void {
  changeTab(appid, (tab) => ({ ...tab, tabkey }), { appid, tabkey, logParams: {} });
}

/** Parameters with a page size are a change of page and keep the rest; others are a new search. */
export function changeLogParams({ appid, log_parmas }: { appid: string; log_parmas: Record<string, unknown> }): void {
  changeTab(
    appid,
    (tab) => ({ ...tab, logParams: 'pageSize' in log_parmas ? { ...tab.logParams, ...log_parmas } : log_parmas }),
    { appid, tabkey: '1', logParams: log_parmas },
  );
}

/** @public */
export function changeProjectgObj(entry: ApplicationTab): void {
  changeTab(entry.appid, () => entry, entry);
}
