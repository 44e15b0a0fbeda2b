/** What the organisation's administrators chose for the login page. */
import { YBI_BASE } from '../../../bridge/addresses';
import { service } from './service';
import { type AppState, addSlice } from './store';

export const DEFAULT_LOGIN_TITLE = 'MovaraAI应用平台';

interface LoginSettingsReply {
  title?: unknown;
  mode?: string;
  fullBackgroundImage?: string;
  liteBackgroundImage?: string;
  liteLoginLogo?: string;
  fullLoginLogo?: string;
  showLogo?: unknown;
  passwordPolicy?: unknown;
  accountLockPolicy?: unknown;
  imageLoginVerification?: unknown;
}

export interface LoginSettings extends Omit<LoginSettingsReply, 'title' | 'mode' | 'showLogo'> {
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
export const selectLiteLoginLogo = (state: AppState) => state.SettingSlice.liteLoginLogo;
export const selectShowLogo = (state: AppState) => state.SettingSlice.showLogo;

export async function getLoginSettings(): Promise<void> {
  settings.set({ loading: true });
  try {
    const reply = await service.get<LoginSettingsReply | undefined>(`${YBI_BASE}/login_settings/`, {
      anonymous: true,
      skipErrorMessage: true,
    });
    if (reply) settings.set(readSettings(reply));
  } catch {
    // The page keeps what it had: the login itself will say what is wrong with the server.
  } finally {
    settings.set({ loading: false });
  }
}

function readSettings(reply: LoginSettingsReply): Partial<LoginSettings> {
  const { title, mode, showLogo, liteLoginLogo, fullLoginLogo } = reply;
  return {
    loginTitle: typeof title === 'string' && title.trim() ? title : DEFAULT_LOGIN_TITLE,
    loginMode: mode || 'lite',
    fullBackgroundImage: reply.fullBackgroundImage,
    liteBackgroundImage: reply.liteBackgroundImage,
    liteLoginLogo: liteLoginLogo || fullLoginLogo,
    fullLoginLogo: fullLoginLogo || liteLoginLogo,
    showLogo: typeof showLogo === 'boolean' ? showLogo : true,
    passwordPolicy: reply.passwordPolicy,
    accountLockPolicy: reply.accountLockPolicy,
    imageLoginVerification: reply.imageLoginVerification,
  };
}
