/*
 * Translates between the stored login record and the shape that the settings page edits.
 * readAppearance fills gaps with defaults on the way in, toRecord restores the stored names on the
 * way out, and changedFields compares two such records to find what has to be sent.
 */
import type { LoginSettingsRecord } from '../../../shell/core/loginSettings';
import { DEFAULT_LOGIN_TITLE } from '../../../shell/core/loginSettings';

export type LoginStyle = 'float' | 'fullscreen';

/** The settings as the page shows them. */
export interface Appearance {
  title: string;
  showLogo: boolean;
  logo?: string | null;
  style: LoginStyle;
  backgrounds: Record<LoginStyle, string | null | undefined>;
  pwdStrategy: number;
  accountLock: number;
  imageLogin: number;
}

/**
 * A blank title gets the default one, and a policy that is missing or 0 becomes 1. A missing mode
 * and 'lite' both give 'float'; any other mode gives 'fullscreen'.
 */
export function readAppearance(record: LoginSettingsRecord): Appearance {
  const { loginTitle, loginMode, showLogo, loginLogo } = record;
  return {
    title: typeof loginTitle === 'string' && loginTitle.trim() ? loginTitle : DEFAULT_LOGIN_TITLE,
    showLogo: typeof showLogo === 'boolean' ? showLogo : true,
    logo: loginLogo,
    style: !loginMode || loginMode === 'lite' ? 'float' : 'fullscreen',
    backgrounds: { float: record.liteBackgroundImage, fullscreen: record.fullBackgroundImage },
    pwdStrategy: record.passwordPolicy || 1,
    accountLock: record.accountLockPolicy || 1,
    imageLogin: record.imageLoginVerification || 1,
  };
}

/**
 * The page has one logo but the record has three names for it, so a new logo changes all three
 * together.
 */
const toRecord = ({ logo, ...shown }: Appearance) => ({
  loginTitle: shown.title.trim(),
  loginMode: shown.style === 'float' ? 'lite' : 'full',
  showLogo: shown.showLogo,
  ...{ loginLogo: logo, liteLoginLogo: logo, fullLoginLogo: logo },
  liteBackgroundImage: shown.backgrounds.float,
  fullBackgroundImage: shown.backgrounds.fullscreen,
  ...{ passwordPolicy: shown.pwdStrategy, accountLockPolicy: shown.accountLock },
  imageLoginVerification: shown.imageLogin,
});

/** What differs from the settings as they were read, and nothing else. */
export function changedFields(before: Appearance, shown: Appearance): Partial<ReturnType<typeof toRecord>> {
  // Both sides pass through toRecord, so a title changed from 'A' to 'A ' is trimmed and counts as
  // unchanged. Strict comparison is enough because the record is flat and its values are
  // primitives.
  const known: Record<string, unknown> = toRecord(before);
  return Object.fromEntries(Object.entries(toRecord(shown)).filter(([name, value]) => value !== known[name]));
}
