/*
 * Builds the field lists for the form of an HTTP connection: its basics, authentication, request
 * parameters and the reading of answers. Each `name` is a path into the form's values, so
 * `['config', 'auth', 'mode']` edits `config.auth.mode`. The functions keep no state; lists that
 * depend on a mode take it as an argument and must be built anew when it changes. Credential
 * inputs come from `fieldsOfMode`, the same source that `normalizeAuthCredentials` uses, so inputs
 * and stored rows agree.
 */
import type { Say, TextIn, TextKey } from '../../../locales/texts';
import type { ConnectionType } from '../../../services/externalConnection';
import type { StyledField } from '../../../shell/ui/form/fields';
import { AUTH_MODES, type AuthMode, fieldsOfMode } from './credentials';
import { RowsEditor } from './RowsEditor';
import { SecretInput } from './SecretInput';
import { schemaFields } from './schemaFields';

type Translate = Say<'pages/externalConnections'>;

/**
 * Labels each value with the text under its group: `header` in `httpApi.places` takes its label
 * from `httpApi.places.header`. A value added to one of the lists below therefore needs a text in
 * every group it is used with.
 */
const optionsOf = <Group extends string>(
  values: readonly TextIn<'pages/externalConnections', Group>[],
  group: Group,
  t: Translate,
) => values.map((value) => ({ value, label: t(`${group}.${value}` as TextKey<'pages/externalConnections'>) }));

const PLACES = ['header', 'query', 'cookie', 'body'] as const;
/**
 * `auto` is missing on purpose: a rule has to name a definite result, and only the default result
 * may be left open.
 */
const RESULTS = ['success', 'token_expired', 'retry', 'failure'] as const;
const OPERATORS = ['equals', 'not_equals', 'contains', 'exists'] as const;

export function basicFields(t: Translate): StyledField[] {
  // `whitespace` also turns down a value made of spaces alone, which `required` by itself would
  // let through.
  const required = { required: true, whitespace: true };
  return [
    { name: 'name', label: t('fields.name'), rules: [{ ...required, message: t('required.name') }] },
    {
      name: ['config', 'base_url'],
      label: t('fields.baseUrl'),
      placeholder: 'https://api.example.com',
      rules: [
        { ...required, message: t('required.baseUrl') },
        { pattern: /^https?:\/\/\S+$/i, message: t('required.baseUrl') },
      ],
    },
    { name: 'slug', label: t('fields.slug') },
    { name: 'description', label: t('fields.description'), type: 'textarea', extraProps: { rows: 3 } },
    { name: 'is_active', label: t('fields.isActive'), type: 'switch' },
  ];
}

/** What the chosen way of authentication asks for. */
export function authenticationFields(mode: AuthMode, apiKey: string, isPlaced: boolean, t: Translate): StyledField[] {
  // `dynamic_token` has no fixed credentials, so the list is empty for it. Each input is bound to
  // the credential's own key: with `apiKey` set to `rate_key` it edits
  // `credentials.values.rate_key`. Secrets get `SecretInput`, the user name a plain field.
  const credentials = (fieldsOfMode(mode, t, apiKey) ?? []).map(
    ({ key, label, secret }): StyledField => ({
      name: ['credentials', 'values', key],
      label,
      rules: [{ required: true, message: t('required.field') }],
      ...(secret && { type: 'custom', customRender: () => <SecretInput name={key} /> }),
    }),
  );
  // `usualName` is only a placeholder and is never stored. The actual starting values come from
  // `modeSections`, so the two should name the same header.
  const placement = (section: string, usualName: string): StyledField[] => [
    {
      name: ['config', 'auth', section, 'location'],
      label: t('httpApi.location'),
      type: 'select',
      options: optionsOf(PLACES, 'httpApi.places', t),
      rules: [{ required: true, message: t('required.field') }],
    },
    {
      name: ['config', 'auth', section, 'name'],
      label: t('httpApi.parameterName'),
      placeholder: usualName,
      rules: [{ required: true, whitespace: true, message: t('required.field') }],
    },
  ];
  // Only location and name are required here. The template may stay empty too, which is how
  // `modeSections` starts it.
  const token: StyledField[] = [
    ...placement('token_placement', 'Authorization'),
    // An empty one is an answer too: some services want the token alone.
    { name: ['config', 'auth', 'token_placement', 'prefix'], label: t('httpApi.prefix') },
    {
      name: ['config', 'auth', 'token_placement', 'template'],
      label: t('httpApi.template'),
      placeholder: '{{token}}',
    },
  ];
  // The mode comes first because it decides what follows. With `isPlaced` false the token's
  // placement is left out, along with its required fields, so a saved connection that has no such
  // section isn't forced to fill one in. An API key's placement doesn't depend on the flag. The
  // token's lifetime, offered for `dynamic_token` only, is a whole number of at least 1.
  return [
    {
      name: ['config', 'auth', 'mode'],
      label: t('httpApi.mode'),
      type: 'select',
      options: optionsOf(AUTH_MODES, 'httpApi.modes', t),
    },
    ...credentials,
    ...(mode === 'api_key' ? placement('placement', 'X-API-Key') : []),
    ...(isPlaced && (mode === 'static_token' || mode === 'dynamic_token') ? token : []),
    ...(mode === 'dynamic_token'
      ? [
          {
            name: ['config', 'auth', 'token_provider', 'default_ttl_seconds'],
            label: t('httpApi.lifetime'),
            type: 'inputNumber' as const,
            extraProps: { min: 1, precision: 0 },
          },
        ]
      : []),
  ];
}

export function parameterFields(type: ConnectionType | undefined, t: Translate): StyledField[] {
  const rows = [
    { name: 'location', placeholder: t('httpApi.location'), options: optionsOf(PLACES, 'httpApi.places', t) },
    { name: 'name', placeholder: t('httpApi.parameterName') },
    { name: 'value', placeholder: t('httpApi.parameterValue') },
  ];
  // The names listed for `config` are edited elsewhere: `base_url` is in `basicFields`, and `auth`
  // is spread over the functions here. Without a type both schemas are undefined, and the request
  // parameters and the signer are still offered.
  return [
    ...schemaFields('config', type?.config_schema, t, ['base_url', 'auth', 'credential_fields']),
    ...schemaFields('runtime_options', type?.runtime_options_schema, t),
    {
      label: t('httpApi.requestParameters'),
      type: 'custom',
      // The entry has no `name` of its own; the path goes to `RowsEditor`, which edits the whole
      // list. A new row starts in the header.
      customRender: () => (
        <RowsEditor name={['config', 'auth', 'request_parameters']} columns={rows} newRow={{ location: 'header' }} />
      ),
    },
    {
      name: ['config', 'auth', 'request_signer', 'mode'],
      label: t('httpApi.signer'),
      type: 'radio',
      options: optionsOf(['none', 'script'], 'httpApi.signerModes', t),
    },
  ];
}

/**
 * Anything but `script` shows the rules, so a connection whose classifier has no mode yet gets
 * them as well, in line with the `rules` mode of a new connection.
 */
export function classifierFields(mode: unknown, t: Translate): StyledField[] {
  const results = optionsOf(RESULTS, 'httpApi.results', t);
  const rows = [
    { name: 'path', placeholder: t('httpApi.answerPath') },
    { name: 'operator', placeholder: t('httpApi.operator'), options: optionsOf(OPERATORS, 'httpApi.operators', t) },
    { name: 'value', placeholder: t('httpApi.parameterValue') },
    { name: 'result', placeholder: t('httpApi.result'), options: results },
  ];
  // The rules and the default result leave the form together when a script decides instead. The
  // default select puts `auto` before the four results that a rule can give.
  return [
    {
      name: ['config', 'auth', 'response_classifier', 'mode'],
      label: t('httpApi.classifier'),
      tooltip: t('httpApi.classifierModes.rulesHelp'),
      type: 'radio',
      options: optionsOf(['rules', 'script'], 'httpApi.classifierModes', t),
    },
    ...(mode === 'script'
      ? []
      : ([
          {
            label: t('httpApi.rules'),
            type: 'custom',
            // A new rule starts as `equals` and `success`, which leaves the path and the value to
            // fill in.
            customRender: () => (
              <RowsEditor
                name={['config', 'auth', 'response_classifier', 'rules']}
                columns={rows}
                newRow={{ operator: 'equals', result: 'success' }}
              />
            ),
          },
          {
            name: ['config', 'auth', 'response_classifier', 'default_result'],
            label: t('httpApi.defaultResult'),
            type: 'select',
            options: [{ value: 'auto', label: t('httpApi.results.auto') }, ...results],
          },
        ] satisfies StyledField[])),
  ];
}
