/** Two people who design one form: each keeps what he has done to other fields and settings than the other one. */
import type { FormField, FormSchema } from '../../contracts/form';
import { type Join, joinLists, joinRecords, joinWhole } from '../../kernel/join';
import type { PlainRecord } from '../../kernel/records';
import { fieldEntries } from '../render/schema/order';
import type { RegularValidationRule, ValidationSettings } from '../settings/records';
import { brokenRules } from './check';
import { titleOf } from './lookups';

interface FieldParts {
  /** The settings of one field belong together. */
  own: PlainRecord;
  properties?: FormField['properties'];
  items?: FormField;
}

const joinFields: Join<FormField['properties']> = (...versions) =>
  joinRecords<FormField['properties']>({
    join: joinField,
    nameOf: (key, field) => titleOf(field, key),
    isOrdered: true,
  })(...versions);

const joinParts = joinRecords<FieldParts | undefined>({
  members: { properties: joinFields, items: joinField as Join<FormField | undefined> },
});

function joinField(...versions: Parameters<Join<FormField>>): ReturnType<Join<FormField>> {
  const [before, own, theirs] = versions.map((field): FieldParts | undefined => {
    if (!field) return undefined;
    const { properties, items, ...settings } = field;
    return { own: settings, ...(properties && { properties }), ...(items && { items }) };
  }) as Parameters<typeof joinParts>;
  const { value, clashes } = joinParts(before, own, theirs);
  const { own: settings, ...inside } = value!;
  return { value: { ...settings, ...inside }, clashes };
}

const joinSettings = joinRecords<PlainRecord>({
  members: {
    properties: joinFields as Join<unknown>,
    'x-form-extensions': joinRecords<PlainRecord>({
      members: {
        validation: joinRecords<Partial<ValidationSettings>>({
          members: { regularRules: joinLists<RegularValidationRule>({ keyOf: ({ id }) => id }) },
        }) as Join<unknown>,
      },
    }) as Join<unknown>,
  },
}) as unknown as Join<FormSchema>;

/** How often keys come again, at whatever depth. */
function repeated(field: FormField, keys = new Set<string>()): number {
  return [field, field.items]
    .flatMap((holder) => fieldEntries(holder?.properties))
    .reduce((count, [key, child]) => {
      const again = keys.has(key) ? 1 : 0;
      keys.add(key);
      return count + again + repeated(child, keys);
    }, 0);
}

export const joinForms: Join<FormSchema> = (before, own, theirs) => {
  const joined = joinSettings(before, own, theirs);
  // Both have moved one field, each into another group.
  const isDouble = repeated(joined.value) > Math.max(repeated(own), repeated(theirs));
  // One has taken out what a rule of the other one reads.
  const lost = brokenRules(before, [], own);
  const isBroken = brokenRules(before, [own, theirs], joined.value).some((title) => !lost.includes(title));
  return isDouble || isBroken ? joinWhole(before, own, theirs) : joined;
};
