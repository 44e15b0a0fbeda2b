/** Joins class names and leaves out what is empty: `classes('yqt-page', flat && 'yqt-page-flat', className)`. */
export const classes = (...names: (string | false | undefined)[]): string => names.filter(Boolean).join(' ');
