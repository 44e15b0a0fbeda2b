/** Notes on what a saved table had in an older or unknown form. Nobody but developers reads them. */
export const DIAGNOSTIC_CODES = {
  INVALID_OPTION: 'invalid-option',
  LEGACY_ALIAS_USED: 'legacy-alias-used',
  UNKNOWN_THEME_VERSION: 'unknown-theme-version',
  UNKNOWN_THEME_PROFILE: 'unknown-theme-profile',
  INVALID_AXIS: 'invalid-axis',
} as const;

export interface TableDiagnostic {
  code: (typeof DIAGNOSTIC_CODES)[keyof typeof DIAGNOSTIC_CODES];
  path: string;
  message: string;
  details?: { canonicalPath?: string; value?: unknown };
}

export const createDiagnostic = (
  code: keyof typeof DIAGNOSTIC_CODES,
  path: string,
  message: string,
  details?: TableDiagnostic['details'],
): TableDiagnostic => ({ code: DIAGNOSTIC_CODES[code], path, message, ...(details && { details }) });
