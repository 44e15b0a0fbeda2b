import { AUDIT_ACTION_DEFINITIONS, AUDIT_MODULE_DEFINITIONS, AUDIT_RESULT_DEFINITIONS } from '../../../contracts/audit';
import type { Say } from '../../../locales/texts';

const TEXTS = {
  modules: new Set<string>(AUDIT_MODULE_DEFINITIONS),
  actions: new Set<string>(AUDIT_ACTION_DEFINITIONS),
  results: new Set<string>(AUDIT_RESULT_DEFINITIONS),
};

export const auditText = (t: Say<'pages/auditLog'>, kind: keyof typeof TEXTS, code: unknown): string =>
  TEXTS[kind].has(String(code)) ? t(`pages/auditLog:${kind}.${code}`) : String(code ?? '');
