/** Settings that are read elsewhere, and no property of any control. */
const isForOthers = (key: string): boolean =>
  /^(schema|addons|dependValues|optionSourceConfig|linkedForm)$|Props$/.test(key);

/** A widget's settings for the control of the component library. */
export const controlProps = (props: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(props).filter(([key]) => !isForOthers(key)));
