/** What the organisation's administrators chose for the login page. */
import { useTranslation } from 'react-i18next';
import { YBI_BASE } from '../../../bridge/addresses';
import { service } from './service';
import { type AppState, addSlice, useAppStore } from './store';

export const DEFAULT_LOGIN_TITLE = 'MovaraAI应用平台';

/** The record as the server keeps it. Pictures are sources for an <img>. */
export interface LoginSettingsRecord {
  loginTitle?: unknown;
  /** "lite" floats the login box over the page; any other value is the full-screen login. */
  loginMode?: string;
  showLogo?: unknown;
  loginLogo?: string;
  liteLoginLogo?: string;
  fullLoginLogo?: string;
  liteBackgroundImage?: string;
  fullBackgroundImage?: string;
  passwordPolicy?: number;
  accountLockPolicy?: number;
  /** 1 asks for no picture code at login. */
  imageLoginVerification?: number;
}

export interface LoginSettings extends Omit<LoginSettingsRecord, 'loginTitle' | 'loginMode' | 'showLogo'> {
  loading: boolean;
  loginTitle: string;
  loginMode: string;
  showLogo: boolean;
}

declare module './store' {
  interface AppState {
    SettingSlice: LoginSettings;
  }
}

const settings = addSlice('SettingSlice', {
  loading: false,
  loginTitle: DEFAULT_LOGIN_TITLE,
  loginMode: 'lite',
  showLogo: true,
});

export const selectLoginTitle = (state: AppState) => state.SettingSlice.loginTitle;

/** As it is shown: a platform without a name of its own is called in the reader's language. */
export function useLoginTitle(): string {
  const { t } = useTranslation('common');
  const title = useAppStore(selectLoginTitle);
  return title === DEFAULT_LOGIN_TITLE ? t('platformName') : title;
}
export const selectLiteLoginLogo = (state: AppState) => state.SettingSlice.liteLoginLogo;
export const selectShowLogo = (state: AppState) => state.SettingSlice.showLogo;

/** The server whose settings the store holds. */
let owner: string | undefined;

/** Loads the settings into the store and gives the record; undefined when the server didn't answer. */
export async function getLoginSettings(): Promise<LoginSettingsRecord | undefined> {
  const server = service.defaults.baseURL;
  if (owner !== server) settings.reset(); // name, logo and picture codes of one server say nothing about another
  owner = server;
  settings.set({ loading: true });
  try {
    const record = await service.get<LoginSettingsRecord | undefined>(`${YBI_BASE}/login_settings/`, {
      anonymous: true,
      skipErrorMessage: true,
    });
    // The user may have chosen another server while this one was slow.
    if (record && server === service.defaults.baseURL) settings.set(readSettings(record));
    return record;
  } catch {
    return undefined; // the page keeps what it had, and the login itself will say what is wrong with the server
  } finally {
    settings.set({ loading: false });
  }
}

function readSettings(record: LoginSettingsRecord & { title?: unknown; mode?: string }): Partial<LoginSettings> {
  const { showLogo, liteLoginLogo, fullLoginLogo } = record;
  const title = record.loginTitle ?? record.title;
  return {
    loginTitle: typeof title === 'string' && title.trim() ? title : DEFAULT_LOGIN_TITLE,
    loginMode: record.loginMode || record.mode || 'lite',
    fullBackgroundImage: record.fullBackgroundImage,
    liteBackgroundImage: record.liteBackgroundImage,
    liteLoginLogo: liteLoginLogo || fullLoginLogo,
    fullLoginLogo: fullLoginLogo || liteLoginLogo,
    showLogo: typeof showLogo === 'boolean' ? showLogo : true,
    passwordPolicy: record.passwordPolicy,
    accountLockPolicy: record.accountLockPolicy,
    imageLoginVerification: record.imageLoginVerification,
  };
}
