export interface GroupedField {
  /** The card that the field belongs to. */
  group?: string;
  _groupCollapsible?: boolean;
  _groupDefaultCollapsed?: boolean;
}

export type FormSection<Field> =
  | { type: 'flat'; fields: Field[] }
  | { type: 'group'; title: string; collapsible: boolean; defaultCollapsed: boolean; fields: Field[] };

/** Consecutive fields of one group make up a card, whose behaviour its first field sets. */
export function buildGroupedSections<Field extends GroupedField>(fields: readonly Field[]): FormSection<Field>[] {
  const sections: FormSection<Field>[] = [];
  let group: string | undefined;
  for (const field of fields) {
    const current = sections.at(-1);
    if (current && (field.group || undefined) === group) {
      current.fields.push(field);
      continue;
    }
    group = field.group || undefined;
    sections.push(
      group === undefined
        ? { type: 'flat', fields: [field] }
        : {
            type: 'group',
            title: group,
            collapsible: Boolean(field._groupCollapsible),
            defaultCollapsed: Boolean(field._groupDefaultCollapsed),
            fields: [field],
          },
    );
  }
  return sections;
}
