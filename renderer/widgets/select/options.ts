/**
 * Describes the entries that a select offers and works out which of them its list shows.
 * arrangeOptions is the way in for drawing and returns sections, a single one when there are no
 * groups. Within a section the search comes first, then chosen options are dropped, then the rest
 * is sorted. The given arrays are not changed, though they may be returned as they are.
 */
export interface SelectOption<Value = unknown> {
  value: Value;
  label?: string | number | null;
  disabled?: boolean;
}

export interface SelectGroup<Value = unknown> {
  label?: string | number | null;
  options: readonly SelectOption<Value>[];
}

export type SelectEntry<Value = unknown> = SelectOption<Value> | SelectGroup<Value>;

export interface FilterSettings<Value> {
  /** False keeps every option; a function decides; otherwise the label has to contain the search text. */
  filterOption?: boolean | ((searchText: string, option: SelectOption<Value>) => boolean) | null;
  filterSort?: ((a: SelectOption<Value>, b: SelectOption<Value>, info: { searchValue: string }) => number) | null;
  /** Chosen options leave the list. */
  hideSelected?: boolean;
}

/** Options that stand together, in a group below its header. */
export interface OptionSection<Value> {
  /**
   * Undefined draws no header, whereas a group without a label has an empty one.
   */
  header?: string;
  options: readonly SelectOption<Value>[];
}

/**
 * Anything with an array called options counts as a group, so a plain option must not carry one.
 */
const isGroup = <Value>(entry: SelectEntry<Value>): entry is SelectGroup<Value> =>
  Array.isArray((entry as SelectGroup<Value>).options);

export const isGrouped = (entries: readonly SelectEntry[]): boolean => entries.some(isGroup);

export const flatOptions = <Value>(entries: readonly SelectEntry<Value>[]): SelectOption<Value>[] =>
  entries.flatMap((entry) => (isGroup(entry) ? entry.options : [entry]));

export function searchOptions<Value>(
  options: readonly SelectOption<Value>[],
  searchText: string,
  filterOption: FilterSettings<Value>['filterOption'],
): readonly SelectOption<Value>[] {
  // With false the caller does the searching, for instance by setting new options from onSearch.
  if (!searchText || filterOption === false) return options;
  if (typeof filterOption === 'function') return options.filter((option) => filterOption(searchText, option));
  // Case does not matter: "AB" finds "Crab".
  const wanted = searchText.toLowerCase();
  return options.filter(({ label }) =>
    String(label ?? '')
      .toLowerCase()
      .includes(wanted),
  );
}

function filterOptions<Value>(
  options: readonly SelectOption<Value>[],
  searchText: string,
  { filterOption, filterSort, hideSelected }: FilterSettings<Value>,
  chosen: ReadonlySet<Value>,
): readonly SelectOption<Value>[] {
  const found = searchOptions(options, searchText, filterOption);
  const kept = hideSelected && chosen.size > 0 ? found.filter(({ value }) => !chosen.has(value)) : found;
  // Sorts a copy, because kept can be the caller's own array.
  return filterSort ? [...kept].sort((a, b) => filterSort(a, b, { searchValue: searchText })) : kept;
}

/** What a list shows for a search text. Groups are only filtered and sorted while there is one. */
export function arrangeOptions<Value>(
  entries: readonly SelectEntry<Value>[],
  searchText: string,
  settings: FilterSettings<Value>,
  chosen: ReadonlySet<Value>,
): OptionSection<Value>[] {
  if (!isGrouped(entries)) {
    return [{ options: filterOptions(entries as readonly SelectOption<Value>[], searchText, settings, chosen) }];
  }
  return entries
    .map((entry): OptionSection<Value> => {
      // An option that stands between groups is searched, but neither hideSelected nor filterSort
      // applies to it.
      if (!isGroup(entry)) return { options: searchOptions([entry], searchText, settings.filterOption) };
      const { label, options } = entry;
      const shown = searchText ? filterOptions(options, searchText, settings, chosen) : options;
      return { header: String(label ?? ''), options: shown };
    })
    .filter(({ options }) => options.length > 0);
}
