/**
 * Narrows a list of rows to those that satisfy a set of rules. The operator of a rule picks a test
 * from a table, which compares the row's cell in the named field with the rule's value. Without
 * rules each row stays, and the given list isn't changed.
 */
export const FILTER_OPERATORS = {
  NOT_EQUAL: 'notEqual',
  EQUAL: 'equal',
  INCLUDES: 'includes',
  GREATER_THAN: 'greaterThan',
  LESS_THAN: 'lessThan',
} as const;

export interface FilterRule {
  field: string;
  operator: string;
  value: unknown;
}

type Comparable = string | number;

const tests: Record<string, (cell: unknown, value: unknown) => boolean> = {
  // Compared strictly, without conversion: the number 5 and the text '5' are not equal.
  [FILTER_OPERATORS.NOT_EQUAL]: (cell, value) => cell !== value,
  [FILTER_OPERATORS.EQUAL]: (cell, value) => cell === value,
  // Both sides become lower-case text, so a cell of 120 includes 2.
  [FILTER_OPERATORS.INCLUDES]: (cell, value) => String(cell).toLowerCase().includes(String(value).toLowerCase()),
  [FILTER_OPERATORS.GREATER_THAN]: (cell, value) => (cell as Comparable) > (value as Comparable),
  [FILTER_OPERATORS.LESS_THAN]: (cell, value) => (cell as Comparable) < (value as Comparable),
};

/** The rows that pass every rule; a rule with an unknown operator passes. */
export function applyFilterRules<Row extends object>(rows: Row[], rules: FilterRule[] = []): Row[] {
  return rows.filter((row) =>
    rules.every(({ field, operator, value }) => {
      const cell = (row as Record<string, unknown>)[field];
      return tests[operator]?.(cell, value) ?? true;
    }),
  );
}
