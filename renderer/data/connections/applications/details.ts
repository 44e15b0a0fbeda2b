/*
 * Decides which settings of a connection the details show and reads each of them as text.
 * `detailFields` yields labels and paths from the type's schemas or, for HTTP APIs, partly from
 * the connection's own config; `getDetailFieldValue` then follows one such path through the
 * record.
 */
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import type { ConnectionType, ExternalConnection } from '../../../services/externalConnection';
import { HTTP_API } from '../editor/payload';

export interface DetailField {
  key: string;
  label: string;
  /** The way to the value; a member of the settings when absent. */
  path?: string[];
}

/** What the details show of a connection's settings. */
export function detailFields(
  detail: ExternalConnection,
  type: ConnectionType | undefined,
  t: Say<'pages/externalConnections'>,
): DetailField[] {
  // While the type is unknown this is empty, and the schema adds no fields.
  const settings = Object.entries(type?.config_schema.properties ?? {}).map(([key, { title }]) => ({
    key,
    label: title ?? key,
  }));
  if (detail.connection_type !== HTTP_API) {
    const secrets = Object.entries(type?.credential_schema.properties ?? {});
    return [
      ...settings,
      ...secrets.map(([key, { title }]) => ({ key, label: title ?? key, path: ['credentials', key] })),
    ];
  }
  // HTTP connections define their credentials themselves, so these come from the config and not
  // from the schema.
  const { credential_fields: credentials } = detail.config as { credential_fields?: { key: string; label?: string }[] };
  // `auth` and `credential_fields` are structures; the mode and the single credentials below
  // replace them.
  return [
    ...settings.filter(({ key }) => key !== 'auth' && key !== 'credential_fields'),
    { key: 'mode', label: t('httpApi.mode'), path: ['config', 'auth', 'mode'] },
    ...(credentials ?? []).map(({ key, label }) => ({
      key: `credential-${key}`,
      label: label || key,
      path: ['credentials', 'values', key],
    })),
  ];
}

/** A setting as text. Of credentials only the masked ones are read. */
export function getDetailFieldValue(
  detail: ExternalConnection | undefined,
  section: string,
  field: DetailField,
  t: Say<'pages/externalConnections'>,
): string {
  const { path = [section, field.key] } = field;
  // `['credentials', 'token']` becomes `['masked_credentials', 'token']`. The switch happens here,
  // so callers need not know of the masked copy.
  const way = path[0] === 'credentials' ? ['masked_credentials', ...path.slice(1)] : path;
  // A step into something that is not a record gives undefined, so a broken path ends as `-` and
  // does not throw.
  const value = way.reduce<unknown>(
    (part, name) => (isRecord(part) ? part[name] : undefined),
    detail as unknown as Json,
  );
  if (value === undefined || value === null) return '-';
  if (typeof value === 'boolean') return t(value ? 'yes' : 'no');
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}
