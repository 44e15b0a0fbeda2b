const icon = (name: string, path: string) => ({
  name,
  svg: `<svg viewBox="0 0 16 16" fill="none" stroke="currentColor" stroke-width="1.3" stroke-linecap="round" stroke-linejoin="round"><path d="${path}"/></svg>`,
});

/** The icons that buttons of the preview toolbar may have beside those of the icon font. */
export const toolbarIconsArray: readonly { name: string; svg: string }[] = [
  icon('first', 'M4 3v10M12 3 7 8l5 5'),
  icon('previous', 'm10 3-5 5 5 5'),
  icon('page', 'M4 2h5l3 3v9H4zM9 2v3h3'),
  icon('next', 'm6 3 5 5-5 5'),
  icon('last', 'M12 3v10M4 3l5 5-5 5'),
  icon('print', 'M4 6V2h8v4M4 11H2V6h12v5h-2M4 9h8v5H4z'),
  icon('export', 'M8 10V2M5 5l3-3 3 3M3 9v5h10V9'),
  icon('query', 'M7 12A5 5 0 1 0 7 2a5 5 0 0 0 0 10zM11 11l3 3'),
  icon('refresh', 'M13 8a5 5 0 1 1-1.5-3.5L13 6M13 2v4H9'),
  icon('edit', 'M10 3l3 3-7 7H3v-3z'),
];
