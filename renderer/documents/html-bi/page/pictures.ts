import { serverAddress } from '../../../shell/core/serverAddress';
import type { HtmlBiReportDocument } from '../types';

/** Of files on the platform server, with its own address or without. */
const UPLOADS = /(?:https?:\/\/[\w.:-]+)?\/media\/[^\s"'()<>\\]+/gi;

const addressIn = (text: string) => text.replaceAll('&amp;', '&');

async function dataAddress(text: string): Promise<string | undefined> {
  const address = serverAddress(addressIn(text));
  const isOwn = address !== text || text.startsWith('/');
  const answer = isOwn ? await fetch(address).catch(() => undefined) : undefined;
  const type = answer?.headers.get('content-type') ?? '';
  if (!answer?.ok || !/^(image|font)\//.test(type)) return undefined;
  const file = await answer.blob();
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => resolve(undefined);
    reader.readAsDataURL(file);
  });
}

/** A page can load nothing from the server, so it gets the pictures that were uploaded there as a part of itself. */
export async function withServerPictures({ body_html, css = '' }: HtmlBiReportDocument['page']) {
  const texts = new Set([body_html, css].flatMap((text) => text.match(UPLOADS) ?? []));
  const pictures = new Map(
    await Promise.all(Array.from(texts, async (text) => [text, await dataAddress(text)] as const)),
  );
  const fill = (text: string) => text.replace(UPLOADS, (address) => pictures.get(address) ?? address);
  return { body_html: fill(body_html), css: fill(css) };
}
