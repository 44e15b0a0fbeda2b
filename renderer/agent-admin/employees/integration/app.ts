/** The form of an embed app. */
import type { DigitalEmployeeEmbedApp, EmbedAppValues } from '../../../services/agent/people';
import { linesOf } from '../../parts/lines';

export const TOKEN_SECONDS = { usual: 3600, least: 300, most: 86_400 };

export interface AppForm extends Omit<EmbedAppValues, 'allowed_origins'> {
  /** One on each line. */
  allowed_origins_text: string;
}

export const appForm = (app?: DigitalEmployeeEmbedApp): Partial<AppForm> => ({
  name: app?.name ?? '',
  service_user: app?.service_user,
  allowed_origins_text: (app?.allowed_origins ?? []).join('\n'),
  token_ttl_seconds: app?.token_ttl_seconds ?? TOKEN_SECONDS.usual,
  output_mode: app?.output_mode || 'full',
});

/** Scheme, host and port as browsers name them, so that the server finds the portal's; undefined for any other text. */
export function originOf(text: string): string | undefined {
  const { protocol, origin, href } = URL.parse(text.replace(/\/+$/, '')) ?? {};
  return /^https?:$/.test(protocol ?? '') && href === `${origin}/` ? origin : undefined;
}

export const appPayload = ({ name, service_user, allowed_origins_text, ...form }: AppForm) =>
  ({
    name: name.trim(),
    service_user,
    allowed_origins: linesOf(allowed_origins_text).map((text) => originOf(text) ?? text),
    token_ttl_seconds: form.token_ttl_seconds,
    output_mode: form.output_mode,
  }) satisfies Record<Exclude<keyof EmbedAppValues, 'is_active'>, unknown>;
