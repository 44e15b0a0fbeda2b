/** A style of older records, which keep its plain state in a record of its own. */
interface Style {
  normal?: Style;
}

/** A style with some members changed. Where the older form is there, the drawing library takes that alone. */
export const withStyle = <Own extends Style>(own: Own | undefined, changes: Own): Own => {
  const { normal, ...plain } = own ?? {};
  return { ...plain, ...changes, ...(normal && { normal: { ...plain, ...normal, ...changes } }) } as Own;
};
