/*
 * Turns the codes of audit entries into translated text, checking each against the known codes of
 * its kind before a translation key is built from it.
 */
import { AUDIT_ACTION_DEFINITIONS, AUDIT_MODULE_DEFINITIONS, AUDIT_RESULT_DEFINITIONS } from '../../../contracts/audit';
import type { NamedText, Say, TextIn } from '../../../locales/texts';

type Codes<Kind extends string> = ReadonlySet<TextIn<'pages/auditLog', Kind>>;
const TEXTS: { [Kind in 'modules' | 'actions' | 'results']: Codes<Kind> } = {
  modules: new Set(AUDIT_MODULE_DEFINITIONS),
  actions: new Set(AUDIT_ACTION_DEFINITIONS),
  results: new Set(AUDIT_RESULT_DEFINITIONS),
};

/**
 * An unknown code is shown as it is; null and undefined become an empty string.
 */
export const auditText = (t: Say<'pages/auditLog'>, kind: keyof typeof TEXTS, code: unknown): string =>
  (TEXTS[kind] as ReadonlySet<unknown>).has(code)
    ? t(`pages/auditLog:${kind}.${code}` as NamedText<'pages/auditLog'>)
    : String(code ?? '');
