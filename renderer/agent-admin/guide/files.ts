/** The embed guide as a file, to be handed to the customer's developers. */
import { escapeHtml } from '../../charts/core/base/html';
import { buildEmbedGuideDocument, type GuideBlock, type GuideOptions } from './document';

/**
 * Puts the mark before each line, so that an empty line inside the text does not end the quote:
 * "a\r\nb" becomes "> a\n> b".
 */
const quote = (body: string) => `> ${body.replace(/\r?\n/g, '\n> ')}`;
/**
 * The bare ">" between title and body makes two paragraphs within one quote; without it Markdown
 * would run them together.
 */
const callout = (title: string, body: string) => `> **${title}**\n>\n${quote(body)}`;
/** Names come from the organisation: in a table they must neither end a cell nor become markup. */
const cell = (text: string) => escapeHtml(text).replaceAll('|', '\\|').replace(/\r?\n/g, '<br>');

/** Longer than any fence in the code. */
function fenced(code: string, language: string): string {
  // The 2 gives the usual three backticks when the code has none or just short runs. A run of
  // three in the code gives a fence of four, so the code cannot close its own block. match returns
  // null when nothing is found, hence the empty list.
  const longest = Math.max(2, ...(code.match(/`+/g) ?? []).map((run) => run.length));
  const fence = '`'.repeat(longest + 1);
  return `${fence}${language}\n${code}\n${fence}`;
}

/**
 * Gives one block without a blank line around it; buildEmbedGuideMarkdown puts those in when it
 * joins the parts.
 */
export function renderMarkdownBlock(block: GuideBlock): string {
  switch (block.type) {
    case 'orderedList':
      // Markdown counts on by itself, so each item can carry the same "1.".
      return block.items.map((item) => `1. ${item}`).join('\n');
    case 'checklist':
      return block.items.map((item) => `- [ ] ${item}`).join('\n');
    case 'definitions': {
      const rows = block.items.map(({ label, value }) => `| ${cell(label)} | ${cell(value)} |`);
      // Tables in Markdown need a header and a delimiter row, so the header stays empty: the
      // labels stand in the first column instead.
      const table = ['| | |', '| --- | --- |', ...rows].join('\n');
      return block.label ? `### ${block.label}\n\n${table}` : table;
    }
    case 'callout':
      return callout(block.title, block.body);
    case 'note':
      return quote(block.body);
    case 'code':
      return `### ${block.label}\n\n${fenced(block.code, block.language)}`;
    default:
      return '';
  }
}

/**
 * The counterpart of renderMarkdownBlock. Each label, title, item, value and code passes through
 * escapeHtml, because names and snippets may hold "<"; a new case has to do the same. The language
 * of a code block is not used here.
 */
export function renderHtmlBlock(block: GuideBlock): string {
  const list = (items: string[]) => items.map((item) => `<li>${escapeHtml(item)}</li>`).join('');
  switch (block.type) {
    case 'orderedList':
      return `<ol>${list(block.items)}</ol>`;
    case 'checklist':
      return `<ul class="checklist">${list(block.items)}</ul>`;
    case 'definitions': {
      const items = block.items.map(
        ({ label, value }) => `<div><dt>${escapeHtml(label)}</dt><dd>${escapeHtml(value)}</dd></div>`,
      );
      return `${block.label ? `<h3>${escapeHtml(block.label)}</h3>` : ''}<dl>${items.join('')}</dl>`;
    }
    case 'callout':
      return `<aside class="callout"><strong>${escapeHtml(block.title)}</strong><p>${escapeHtml(block.body)}</p></aside>`;
    case 'code':
      return `<div class="code"><h3>${escapeHtml(block.label)}</h3><pre><code>${escapeHtml(block.code)}</code></pre></div>`;
    case 'note':
      return `<p class="note">${escapeHtml(block.body)}</p>`;
    default:
      return '';
  }
}

/**
 * Sections are numbered by position, and all parts are joined by blank lines, without which
 * Markdown would merge neighbouring paragraphs and quotes. The file ends in a newline.
 */
export function buildEmbedGuideMarkdown(options: GuideOptions): string {
  const { title, subtitle, estimatedTime, security, sections } = buildEmbedGuideDocument(options);
  const parts = sections.map((section, index) =>
    [`## ${index + 1}. ${section.title}`, section.lead, ...section.blocks.map(renderMarkdownBlock)].join('\n\n'),
  );
  return `${[`# ${title}`, subtitle, `> ${estimatedTime}`, callout(security.title, security.body), ...parts].join('\n\n')}\n`;
}

/**
 * Makes a page that stands alone: the style is inlined and no script or other file is loaded. The
 * text of the guide is escaped here or in renderHtmlBlock, the markup around it is not. STYLE is
 * declared further down, which works because it is read when the function is called, after the
 * module has loaded.
 */
export function buildEmbedGuideHtml(options: GuideOptions): string {
  const { title, subtitle, estimatedTime, security, sections } = buildEmbedGuideDocument(options);
  const parts = sections.map(
    (section, index) => `<section>
<h2>${index + 1}. ${escapeHtml(section.title)}</h2>
<p>${escapeHtml(section.lead)}</p>
${section.blocks.map(renderHtmlBlock).join('\n')}
</section>`,
  );
  // An empty or missing language falls back to "zh".
  return `<!doctype html>
<html lang="${escapeHtml(options.language || 'zh')}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>${STYLE}</style>
</head>
<body>
<h1>${escapeHtml(title)}</h1>
<p>${escapeHtml(subtitle)}</p>
<p class="note">${escapeHtml(estimatedTime)}</p>
${renderHtmlBlock({ type: 'callout', ...security })}
${parts.join('\n')}
</body>
</html>
`;
}

/**
 * Goes into the style element unescaped, so it must not contain a closing style tag. The
 * light-dark() colours follow the color-scheme set on :root, and pre-line keeps the line breaks of
 * callouts and notes, which HTML would otherwise collapse.
 */
const STYLE = `
:root { color-scheme: light dark; }
body { max-width: 820px; margin: 40px auto; padding: 0 20px; font: 15px/1.7 system-ui, sans-serif; }
h1 { font-size: 28px; } h2 { margin-top: 40px; font-size: 20px; } h3 { font-size: 15px; }
pre { overflow: auto; padding: 14px; border-radius: 8px; background: light-dark(#f5f6f8, #1f2227); font-size: 13px; }
dl > div { display: grid; grid-template-columns: 160px 1fr; gap: 12px; padding: 6px 0; border-bottom: 1px solid light-dark(#e6e8eb, #34383f); }
dd { margin: 0; overflow-wrap: anywhere; }
.callout, .note { padding: 10px 16px; border-left: 4px solid #f59e0b; background: light-dark(#fffbeb, #2b2618); white-space: pre-line; }
.note { border-color: #3b82f6; background: light-dark(#eff6ff, #1a2333); }
.callout p { margin: 4px 0 0; }
.checklist { padding-left: 4px; list-style: "☐  " inside; }
`;
