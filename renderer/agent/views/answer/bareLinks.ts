// Chinese characters and full-width punctuation.
const CHINESE = '\\u2018-\\u201f\\u3000-\\u303f\\u4e00-\\u9fff\\uff00-\\uffef';
const PART = `\\s<>"'\`*${CHINESE}`;
// Code is passed over, and what stands in a link or an element already.
const ADDRESS = new RegExp(
  `(?<!\`)(\`+)(?!\`)[\\s\\S]*?(?<!\`)\\1(?!\`)|(?<!\\]\\(|[\\w<"'=/[])((?:https?://|www\\.)[^${PART}]*[^${PART}).,;:!?])(?=[).,;:!?*]*[${CHINESE}])`,
  'gi',
);

/** An address written into Chinese text ends where the Chinese goes on: no blank stands between them. */
export function endBareLinks(text: string): string {
  return text.replace(ADDRESS, (found: string, _ticks, address: string | undefined) => {
    if (!address) return found;
    return /^www\./i.test(address) ? `[${address}](http://${address})` : `<${address}>`;
  });
}
