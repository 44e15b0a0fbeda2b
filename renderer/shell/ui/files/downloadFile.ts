import { downloadBlob } from '../../../platform/download';
import { isOwnServer, serverAddress } from '../../core/serverAddress';
import { storage } from '../../core/storage';

/**
 * Fetches a file by an address that the server has given, and saves it. The address may be that of another file store:
 * the user's token goes to the page's server alone. Fails for an expired link and for an error page in place of the file.
 */
export async function downloadFile(address: string, filename?: string): Promise<void> {
  const url = new URL(serverAddress(address), location.href);
  if (url.protocol !== 'http:' && url.protocol !== 'https:') throw new Error(`No web address: ${url.protocol}`);
  const token = isOwnServer(url.href) ? storage.get('token') : null;
  const response = await fetch(url, token ? { headers: { Authorization: `token ${token}` } } : undefined);
  const name = filename ?? nameIn(response) ?? decodeURIComponent(url.pathname.split('/').at(-1) ?? '');
  const isPage = response.headers.get('content-type')?.startsWith('text/html') && !/\.html?$/i.test(name);
  if (!response.ok || isPage) throw new Error(`The file could not be fetched: ${response.status}`);
  downloadBlob(await response.blob(), name);
}

function nameIn(response: Response): string | undefined {
  const written = response.headers.get('content-disposition') ?? '';
  const encoded = /filename\*=(?:UTF-8'[^']*')?([^;]+)/i.exec(written)?.[1];
  try {
    return encoded ? decodeURIComponent(encoded) : /filename="?([^";]+)/i.exec(written)?.[1];
  } catch {
    return undefined;
  }
}
