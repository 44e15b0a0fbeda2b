/*
 * Holds two panels that both write the list config.fields: one ticks which fields are kept, the
 * other drags them into an order. The first writes them in the order of the incoming fields, the
 * second in the order of its rows. Neither keeps a copy of the list; each render derives it from
 * the config, and only the search text is local state.
 */
import { Checkbox, Input } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { keysIn } from '../../../kernel/processing/records';
import { fieldIcon } from '../../../shell/ui/data/icons';
import { SortableRows } from '../../../shell/ui/list/SortableRows';
import type { NodePanelProps } from '../FineNodeEditor';
import './panels.css';

function FieldName({ field }: { field: DatasheetColumn }) {
  const { t } = useTranslation('pages/dataAsset');
  return (
    <span className="yqt-processing-field">
      <span title={t(`types.${field.data_type}`)}>{fieldIcon(field.data_type)}</span>
      {field.name}
    </span>
  );
}

/** Which fields enter the chain. */
export function SelectPanel({ node: { config }, fields, onChange }: NodePanelProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [search, setSearch] = useState('');
  // Built anew on each render, which is why choose may alter it in place.
  const chosen = new Set(keysIn(config.fields));
  // An empty search shows all the fields, because every name includes the empty string.
  const shown = fields.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()));
  // Counts among the shown fields only, so the checkbox in the header speaks for the search
  // result: with 2 of 5 fields found and both chosen it is ticked, although its label still gives
  // the numbers for the whole sheet.
  const count = shown.filter(({ o_name }) => chosen.has(o_name)).length;
  /** In the order of the sheet, whatever was ticked last. */
  const choose = (keys: readonly string[], isChosen: boolean) => {
    // Touches just the keys passed in, so fields hidden by the search keep their state when the
    // header checkbox is used.
    for (const key of keys) {
      if (isChosen) chosen.add(key);
      else chosen.delete(key);
    }
    // Walking over fields restores their order: with A, B, C on offer, choosing C and then A
    // stores [A, C]. Keys that no field has any more drop out here.
    onChange({ ...config, fields: fields.flatMap(({ o_name }) => (chosen.has(o_name) ? o_name : [])) });
  };
  return (
    <div className="yqt-processing-fields">
      <header>
        <Checkbox
          checked={count > 0 && count === shown.length}
          indeterminate={count > 0 && count < shown.length}
          onChange={({ target }) =>
            choose(
              shown.map(({ o_name }) => o_name),
              target.checked,
            )
          }
        >
          {t('processingAllFields', { count: chosen.size, total: fields.length })}
        </Checkbox>
        <Input
          allowClear
          aria-label={t('processingSearchField')}
          placeholder={t('processingSearchField')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </header>
      <ul>
        {shown.map((field) => (
          <li key={field.o_name}>
            <Checkbox
              checked={chosen.has(field.o_name)}
              onChange={({ target }) => choose([field.o_name], target.checked)}
            >
              <FieldName field={field} />
            </Checkbox>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The order of the fields. */
export function OrderPanel({ node: { config }, fields, onChange }: NodePanelProps) {
  // A key without a matching field gives an empty array, which flatMap removes.
  const named = keysIn(config.fields).flatMap((key) => fields.find(({ o_name }) => o_name === key) ?? []);
  // Fields the config does not name follow at the end: [C, A] over A, B, C shows C, A, B. The test
  // by identity works because named holds the very objects from fields.
  const rows = [...named, ...fields.filter((field) => !named.includes(field))];
  return (
    <SortableRows
      rows={rows}
      keyOf={({ o_name }) => o_name}
      nameOf={({ name }) => name}
      onChange={(next) => onChange({ ...config, fields: next.map(({ o_name }) => o_name) })}
    >
      {(field) => <FieldName field={field} />}
    </SortableRows>
  );
}
