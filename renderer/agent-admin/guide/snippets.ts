/** The code of the embed guide, for the developers of a customer's portal. */
import type { DigitalEmployee } from '../../services/agent/people';

/**
 * Stands for the customer's site throughout the guide: the definitions, both token requests and
 * the server example use this one value, so they agree with each other.
 */
export const PORTAL_ORIGIN = 'https://portal.example.com';
const TOKEN = '<short-lived-access-token>';
const TOKEN_PATH = '/api/agents/embed/token/';

const withoutSlash = (address: string) => address.replace(/\/$/, '');
/**
 * An empty address counts as missing and gives way to the origin of the current page. Where there
 * is no location, as outside a browser, the result is an empty string and the addresses become
 * relative.
 */
const baseOf = (baseUrl: string | undefined) => withoutSlash(String(baseUrl || globalThis.location?.origin || ''));

/** "<" could end the script element in which the code stands. */
const inScript = (code: string) => code.replaceAll('<', '\\u003c');
const json = (value: unknown) => inScript(JSON.stringify(value, null, 2));
const quoted = (text: string) =>
  `'${inScript(text.replaceAll('\\', '\\\\').replaceAll("'", "\\'").replace(/\r?\n/g, '\\n'))}'`;

/** What the widget shows of an employee. */
export const embedRecord = (employee: Partial<DigitalEmployee> | undefined) => ({
  id: employee?.id ?? '',
  name: employee?.name ?? '',
  avatar: employee?.avatar ?? '',
  position: employee?.position ?? '',
  description: employee?.description ?? '',
  welcome_text: employee?.welcome_text ?? '',
  suggested_questions: employee?.suggested_questions ?? [],
  output_mode: employee?.output_mode || 'full',
});

/**
 * Shared by the builders, though the token and the employee are read by buildEmbedSnippet alone.
 */
interface SnippetOptions {
  baseUrl?: string;
  accessToken?: string;
  employee?: Partial<DigitalEmployee>;
}

/**
 * Text enters two kinds of places here. In the src attribute a double quote would end the value
 * and becomes %22; inside the script quoted() and json() do the escaping. Indenting the JSON by
 * replacing newlines leaves the values alone, because JSON.stringify writes a newline within a
 * string as \n.
 */
export function buildEmbedSnippet({ baseUrl, accessToken = TOKEN, employee }: SnippetOptions): string {
  const base = baseOf(baseUrl);
  return `<div id="tavix-digital-employee"></div>
<script src="${base.replaceAll('"', '%22')}/digital-employee-embed.js"></script>
<script>
  TavixDigitalEmployee.mount({
    container: '#tavix-digital-employee',
    baseUrl: ${quoted(base)},
    accessToken: ${quoted(accessToken)},
    employee: ${json(embedRecord(employee)).replaceAll('\n', '\n    ')}
  });
</script>`;
}

/**
 * An HTTP request to read, not a script, so plain JSON.stringify is enough and the placeholders
 * keep their angle brackets.
 */
export function buildEmbedTokenRequest({ baseUrl }: SnippetOptions): string {
  const body = {
    client_id: '<client-id>',
    client_secret: '<client-secret>',
    external_session_id: '<your-session-id>',
    external_user_id: '<optional-user-id>',
    origin: PORTAL_ORIGIN,
  };
  return `POST ${baseOf(baseUrl)}${TOKEN_PATH}
Content-Type: application/json

${JSON.stringify(body, null, 2)}`;
}

/**
 * TOKEN_PATH ends in a slash, so "status/" follows it directly.
 */
export const buildEmbedTokenStatusRequest = ({ baseUrl }: SnippetOptions): string =>
  `POST ${baseOf(baseUrl)}${TOKEN_PATH}status/
Authorization: Bearer ${TOKEN}
Content-Type: application/json

${JSON.stringify({ origin: PORTAL_ORIGIN }, null, 2)}`;

/**
 * The code expects a tokenResult in its scope, with access_token, employee and expires_in. Each
 * renewal passes its own answer to scheduleTokenRefresh, so the next delay follows the newest
 * expires_in.
 */
export const buildEmbedAutoRefreshSnippet = ({ baseUrl }: SnippetOptions): string =>
  `const instanceId = TavixDigitalEmployee.mount({
  container: '#tavix-digital-employee',
  baseUrl: ${quoted(baseOf(baseUrl))},
  accessToken: tokenResult.access_token,
  employee: tokenResult.employee,
});

function scheduleTokenRefresh(result) {
  const delay = Math.max((result.expires_in - 60) * 1000, 1000);
  setTimeout(async () => {
    // Your own server: it keeps the app secret and exchanges a new token.
    const response = await fetch('/api/digital-employee/embed-token', {
      method: 'POST',
      credentials: 'include',
    });
    if (!response.ok) throw new Error('Failed to refresh embed token');
    const next = await response.json();
    TavixDigitalEmployee.updateToken(instanceId, next.access_token, next.employee);
    scheduleTokenRefresh(next);
  }, delay);
}

scheduleTokenRefresh(tokenResult);`;

/**
 * Here a missing address gives an empty string and not the page's origin, unlike in baseOf.
 * Escaped \${...} stays in the text for the customer's server to evaluate, while a plain ${...} is
 * filled in now; mixing them up would break the example or this module.
 */
export const buildServerExchangeExample = (baseUrl?: string): string =>
  `// Only on your own server: never send these environment variables to the browser.
const TAVIX_BASE_URL = ${quoted(withoutSlash(String(baseUrl ?? '')))};
const CLIENT_ID = process.env.TAVIX_EMBED_CLIENT_ID;
const CLIENT_SECRET = process.env.TAVIX_EMBED_CLIENT_SECRET;
const PORTAL_ORIGIN = '${PORTAL_ORIGIN}';

app.post('/api/digital-employee/embed-token', requireLogin, async (request, response) => {
  const answer = await fetch(\`\${TAVIX_BASE_URL}${TOKEN_PATH}\`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      client_id: CLIENT_ID,
      client_secret: CLIENT_SECRET,
      external_session_id: \`portal:\${request.user.id}:\${request.body.conversationId}\`,
      external_user_id: String(request.user.id),
      origin: PORTAL_ORIGIN,
    }),
  });
  response.status(answer.status).json(await answer.json());
});`;
