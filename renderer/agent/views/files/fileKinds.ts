/** What a file is, by its name and media type. */
const LANGUAGES: Record<string, string> = {
  py: 'python',
  js: 'javascript',
  ts: 'typescript',
  jsx: 'javascript',
  tsx: 'typescript',
  sql: 'sql',
  sh: 'bash',
  yaml: 'yaml',
  yml: 'yaml',
  xml: 'xml',
  css: 'css',
  html: 'html',
  json: 'json',
  md: 'markdown',
  csv: 'csv',
  log: 'text',
  txt: 'text',
  toml: 'toml',
  ini: 'ini',
  conf: 'ini',
};

/** Empty without a point, or when the name ends with it. */
export function getFileExt(name: string | null | undefined): string {
  // The last point counts: "a.tar.gz" gives "gz", ".env" gives "env" and "Dockerfile" gives
  // nothing. A missing name ends up at -1 too, so the slice below is not reached with it.
  const point = name?.lastIndexOf('.') ?? -1;
  return point < 0 ? '' : name!.slice(point + 1).toLowerCase();
}

export function getLanguage(mimeType: string | null | undefined, filename: string | null | undefined): string {
  const extension = getFileExt(filename);
  if (Object.hasOwn(LANGUAGES, extension)) return LANGUAGES[extension]!;
  // The media type is asked only when the extension is unknown; "application/json" gives "json".
  return ['json', 'xml', 'html', 'yaml', 'csv'].find((name) => mimeType?.includes(name)) ?? 'text';
}

export function isTextPreviewable(mimeType: string | null | undefined): boolean {
  // Office types contain "xml" and would pass the test below, though such files are zip archives.
  if (!mimeType || mimeType.startsWith('application/vnd.openxmlformats-officedocument')) return false;
  return mimeType.startsWith('text/') || /json|xml|yaml|javascript|csv/.test(mimeType);
}

/** The ways to show a file, and whether what is shown is its text. */
const VIEWS = {
  pdf: false,
  sheet: false,
  word: false,
  picture: false,
  markdown: true,
  html: true,
  text: true,
  none: false,
};
export type ViewKind = keyof typeof VIEWS;
export const showsText = (view: ViewKind): boolean => VIEWS[view];

const PICTURES = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'svg'];
const WORD_FILES = ['docx', 'docm', 'dotx', 'dotm'];
const SHEETS = ['xlsx', 'xlsm', 'xls', 'csv', 'tsv'];

/** How a file is shown. */
export function viewOf(filename: string, mimeType: string | null | undefined): ViewKind {
  const extension = getFileExt(filename);
  // Parameters are cut off: "text/HTML; charset=utf-8" becomes "text/html".
  const type = mimeType?.split(';')[0]?.trim().toLowerCase() ?? '';
  if (extension === 'pdf' || type === 'application/pdf') return 'pdf';
  // The first match wins, so the order matters. CSV, HTML and Markdown are also in LANGUAGES, and
  // the type of an SVG contains "xml"; the last line would show them all as plain text if it came
  // earlier.
  if (SHEETS.includes(extension) || /spreadsheetml|ms-excel|text\/csv/.test(type)) return 'sheet';
  if (WORD_FILES.includes(extension) || type.includes('wordprocessingml')) return 'word';
  if (PICTURES.includes(extension) || type.startsWith('image/')) return 'picture';
  if (extension === 'html' || extension === 'htm' || type === 'text/html') return 'html';
  if (extension === 'md' || type === 'text/markdown') return 'markdown';
  return Object.hasOwn(LANGUAGES, extension) || isTextPreviewable(type) ? 'text' : 'none';
}
