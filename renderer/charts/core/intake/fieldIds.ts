import type { BoundField, FieldType, SavedField } from '../../contracts';

type FieldRecord = Partial<BoundField>;

/** The levels of a saved dimension. Designers write `drills` for all dimensions; only of a drillable one are they its levels. */
export function savedLevels(saved: object): SavedField[] | undefined {
  const { drill, fieldRole, drills } = saved as Record<string, SavedField[] | string | null | undefined>;
  const levels = !drill?.length && fieldRole === 'drill' ? drills : drill;
  return Array.isArray(levels) ? levels.filter(Boolean) : undefined;
}

/** Brings a saved field to its full form, in place when it is a record. Its id comes from `giveFieldIds`. */
export function normalizeField(saved: SavedField): FieldRecord {
  if (typeof saved === 'string') return { field: saved, name: saved, usage: 'bindAxis' };
  const levels = savedLevels(saved)?.map(normalizeField);
  if (levels) saved.drill = levels as BoundField[];
  saved.name ||= saved.field || levels?.[0]?.name;
  // Designers write the code as a text where a field was dragged.
  const type = Number(saved.type || saved.data_type || saved.dataType) as FieldType;
  if (type) {
    saved.type = type;
    saved.data_type = (Number(saved.data_type) || type) as FieldType;
  }
  return saved;
}

/**
 * Gives every field an id of its own: the one it has, else the name of its field, else a new one where another field
 * has that already. One field bound as a sum and as a count is two columns.
 */
export function giveFieldIds(fields: readonly FieldRecord[]): BoundField[] {
  const taken = new Set<string>();
  for (const field of fields) {
    for (const level of levelsOf(field)) {
      const wanted = level.uuid || level.field || level.name;
      level.uuid = !wanted || taken.has(wanted) ? crypto.randomUUID() : wanted;
      taken.add(level.uuid);
    }
    // A drillable dimension goes by the level it starts with.
    field.uuid ||= levelsOf(field)[0]!.uuid;
  }
  return fields as BoundField[];
}

const levelsOf = (field: FieldRecord): FieldRecord[] => (field.drill?.length ? field.drill : [field]);
