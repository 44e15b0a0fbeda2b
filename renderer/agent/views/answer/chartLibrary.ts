import { CHART_LIBRARY, chartLibraryUrl } from '../../../platform/chartLibrary';

const SCRIPT_ELEMENT = /<script\b(?![^>]*\/>)[^>]*>[\s\S]*?<\/script\s*>/gi;
const SELF_CLOSING_SCRIPT = /<script\b[^>]*\/>/gi;
const SOURCE = /(?<![\w-])src\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"']+?)(?=\/?>|\s))/i;

let source: Promise<string> | undefined;

/** The library's text, loaded at most once. After a failure the next call tries again. */
export function getChartLibSource(): Promise<string> {
  source ??= load().catch((error: unknown) => {
    source = undefined;
    throw error;
  });
  return source;
}

async function load(): Promise<string> {
  const response = await fetch(chartLibraryUrl, { cache: 'force-cache' });
  if (!response.ok) throw new Error(`Load ${chartLibraryUrl} failed: HTTP ${response.status}`);
  return response.text();
}

/** Makes a script's text safe inside a script element. */
export function escapeScriptContent(script: string): string {
  return script.replace(/<(?=\/script|!--)/gi, '\\x3C');
}

/** The address in the opening tag of a script element. */
export function scriptSource(element: string): string | undefined {
  const tag = element.slice(0, element.indexOf('>') + 1);
  const match = SOURCE.exec(tag);
  return match ? (match[1] ?? match[2] ?? match[3]) : undefined;
}

// "echarts.min.js", "echarts-5.5.0.js", "echarts@5" of a package host; none of the library's extensions.
const LIBRARY_FILE = /^echarts(?:@[\w.-]+|(?:[.-]\d[\d.]*)?(?:\.(?:common|simple))?(?:\.min)?\.js)?$/i;

export function isChartLibScriptUrl(address: string | undefined): boolean {
  if (address === chartLibraryUrl) return true;
  const path = (address ?? '').trim().split(/[?#]/)[0] ?? '';
  return LIBRARY_FILE.test(path.slice(path.lastIndexOf('/') + 1));
}

/** Takes out of a page the scripts that load the library. */
export function withoutChartLib(html: string): { page: string; isUsed: boolean } {
  let isUsed = false;
  const drop = (element: string) => {
    if (!isChartLibScriptUrl(scriptSource(element))) return element;
    isUsed = true;
    return '';
  };
  return { page: html.replace(SCRIPT_ELEMENT, drop).replace(SELF_CLOSING_SCRIPT, drop), isUsed };
}

/** Puts the library into a page in place of the first script that loads it, so that the page draws its charts offline. */
export async function inlineChartLibForHtmlDownload(html: string): Promise<string> {
  if (!/<script\b/i.test(html ?? '') || !html.toLowerCase().includes(CHART_LIBRARY)) return html;
  const library = escapeScriptContent(await getChartLibSource());
  const inline = `<script data-inline-lib="${CHART_LIBRARY}">\n${library}\n</script>`;
  let isInlined = false;
  const replace = (element: string) => {
    if (element === inline || !isChartLibScriptUrl(scriptSource(element))) return element;
    const replacement = isInlined ? '' : inline;
    isInlined = true;
    return replacement;
  };
  return html.replace(SCRIPT_ELEMENT, replace).replace(SELF_CLOSING_SCRIPT, replace);
}
