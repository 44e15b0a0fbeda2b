/** What an outside address is told when somebody opens it from the portal. */
import type { LinkParameter } from '../../services/portal';
import type { User } from '../../shell/core/auth';

/** The page of an ad-hoc analysis that an entry shows is kept as a parameter of this name. */
const PAGE_PARAMETER = 'ad_hoc_page_id';

export const getAdHocDashboardPageId = (parameters: readonly LinkParameter[] = []): string | undefined =>
  parameters.find(({ name, source }) => name === PAGE_PARAMETER && source === 'fixed')?.value || undefined;

export const withoutPage = (parameters: readonly LinkParameter[]): LinkParameter[] =>
  parameters.filter(({ name }) => name !== PAGE_PARAMETER);

/** Never the token: whoever gets that is the user. */
export const SOURCES = ['fixed', 'username', 'realname', 'email', 'phone'] as const satisfies LinkParameter['source'][];

const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value));

function passedValue({ source, value }: LinkParameter, reader: User): string {
  if (source === 'fixed') return value ?? '';
  return textOf(source === 'realname' ? (reader.realname ?? reader.name) : reader[source]);
}

/** Only pages of the web: any other address could run in the client's name, or start a program. */
export const isWebAddress = (address: unknown): address is string =>
  typeof address === 'string' && /^https?:\/\//i.test(address.trim()) && URL.canParse(address.trim());

/** The address with the parameters; what it has already stays. Undefined when it is none that may be opened. */
export function linkAddress(
  address: unknown,
  parameters: readonly LinkParameter[],
  reader: User = {},
): string | undefined {
  if (!isWebAddress(address)) return undefined;
  const url = new URL(address.trim());
  for (const parameter of parameters) {
    if (parameter.name && !url.searchParams.has(parameter.name)) {
      url.searchParams.append(parameter.name, passedValue(parameter, reader));
    }
  }
  return url.href;
}

export type ParameterProblem = 'noName' | 'sameName' | 'noValue';

/** What is wrong with the parameters, if anything. */
export function validateExternalLinkParameterSettings(
  parameters: readonly LinkParameter[],
): ParameterProblem | undefined {
  const names = parameters.map(({ name }) => name.trim());
  if (names.includes('')) return 'noName';
  if (new Set(names).size < names.length) return 'sameName';
  return parameters.some(({ source, value }) => source === 'fixed' && !value?.trim()) ? 'noValue' : undefined;
}

/** As they are stored. While nothing is passed on, half a row may stay away. */
export const normalizeLinkParameters = (parameters: readonly LinkParameter[], isPassing: boolean): LinkParameter[] =>
  parameters
    .map(({ name, source, value }) => ({
      name: name.trim(),
      source,
      ...(source === 'fixed' && { value: value?.trim() ?? '' }),
    }))
    .filter((parameter) => isPassing || validateExternalLinkParameterSettings([parameter]) === undefined);
