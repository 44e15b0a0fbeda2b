/*
 * Lets the user pick several sheets from a tree and hands them on as id and name pairs. The tree
 * works with text keys, so each stored sheet is filed under its key, and a changed selection is
 * turned back from keys into sheets.
 */
import { TreeSelect } from 'antd';
import type { Id } from '../../services/agent/request';
import { getDataSelectionKey } from '../../shell/ui/data/dataNodes';
import { useSheetChoices } from '../../shell/ui/data/useSheetChoices';

export interface ChosenSheet {
  id: Id;
  name: string;
}

interface SheetsSelectProps {
  id?: string;
  /** Older records hold ids alone. */
  value?: readonly (ChosenSheet | Id)[];
  onChange?(sheets: ChosenSheet[]): void;
  placeholder?: string;
  disabled?: boolean;
}

/**
 * A bare id serves as its own name: 7 gives { id: 7, name: '7' }.
 */
export const sheetOf = (sheet: ChosenSheet | Id): ChosenSheet =>
  typeof sheet === 'object' ? sheet : { id: sheet, name: String(sheet) };

/** Several data sheets, of the data centre and the user's own. */
export function SheetsSelect({ value = [], onChange, placeholder, ...select }: SheetsSelectProps) {
  const { sheets, treeProps } = useSheetChoices();
  const known = new Map(value.map(sheetOf).map((sheet) => [getDataSelectionKey('table', sheet.id), sheet]));
  return (
    <TreeSelect
      {...select}
      {...treeProps}
      multiple
      placeholder={placeholder ?? treeProps.placeholder}
      value={[...known].map(([key, { name }]) => ({ value: key, label: sheets.get(key)?.title ?? name }))}
      onChange={(next: { value: string; label?: unknown }[]) =>
        onChange?.(
          next.flatMap(({ value: key }) => {
            const sheet = sheets.get(key);
            // A chosen sheet that the tree doesn't list keeps its stored id and name; a key that
            // neither side knows is dropped.
            const found = sheet?.id === undefined ? known.get(key) : { id: sheet.id, name: sheet.title };
            return found ? [found] : [];
          }),
        )
      }
    />
  );
}
