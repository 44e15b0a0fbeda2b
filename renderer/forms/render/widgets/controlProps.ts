/** A widget's settings for the control of the component library, without what is meant for the form. */
export const controlProps = ({
  schema: _schema,
  addons: _addons,
  ...props
}: { schema?: unknown; addons?: unknown } & object): Record<string, unknown> => props;
