import type { BoundField, SavedField } from '../../contracts';

type FieldRecord = Partial<BoundField>;

/** Brings a saved field to its full form, in place when it is a record. Its id comes from `giveFieldIds`. */
export function normalizeField(saved: SavedField): FieldRecord {
  if (typeof saved === 'string') return { field: saved, name: saved, usage: 'bindAxis' };
  saved.name ||= saved.field;
  const type = saved.type ?? saved.data_type ?? saved.dataType;
  if (type) {
    saved.type ||= type;
    saved.data_type ||= type;
  }
  if (saved.drill) saved.drill = saved.drill.filter(Boolean).map(normalizeField) as BoundField[];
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
