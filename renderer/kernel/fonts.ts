/** Fonts that systems bring along, with letters for every language of the client. */
export const SYSTEM_FONTS =
  "'PingFang SC', 'Microsoft YaHei', 'Noto Sans CJK SC', 'Noto Sans SC', system-ui, sans-serif";

/** The texts of pages and charts. The first one comes with the client. */
export const PAGE_FONTS = `'Source Sans 3', ${SYSTEM_FONTS}`;
