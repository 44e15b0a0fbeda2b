/*
 * Lists the fields of each data set under a heading that folds, with a search over their names.
 * Clicks build a selection, which a drag carries to the drop target; a double click or Enter hands
 * one field to the parent instead. Selection, search word and folded headings are local state, and
 * all lookups go through one flat list of keyed fields.
 */
import { CaretDownOutlined, CaretRightOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Empty, Input, Spin } from 'antd';
import { type DragEvent, type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { classes } from '../../../../../shell/ui/classes';
import { type AnyField, nameOf } from '../../../query/fields';
import { writeDraggedFields } from '../drag';
import { FieldTypeIcon } from '../FieldTypeIcon';
import { listFields, NO_FIELDS, selectField } from './selection';

interface DataPanelProps {
  dataSets: readonly AdHocDataSet[];
  isLoading: boolean;
  onAddData(): void;
  /** Puts a field where fields of its kind mostly stand. */
  onAddField(field: AnyField): void;
  children: ReactNode;
}

/** The fields of the analysis, to be dragged. */
export function DataPanel({ dataSets, isLoading, onAddData, onAddField, children }: DataPanelProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const [search, setSearch] = useState('');
  // Holds the folded data sets rather than the open ones, so a newly added one starts open.
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set());
  const [selection, setSelection] = useState(NO_FIELDS);
  const listed = useMemo(() => listFields(dataSets), [dataSets]);
  const word = search.trim().toLowerCase();
  // An empty word is part of every name, so without a search all fields pass.
  const isWanted = (field: AnyField) => nameOf(field).toLowerCase().includes(word);

  const toggle = (id: string) =>
    setClosed((last) => {
      // A copy is needed, as React would take the same set for no change.
      const next = new Set(last);
      // delete returns false if the id was not there, and then it is added.
      if (!next.delete(id)) next.add(id);
      return next;
    });
  const drag = (event: DragEvent, key: string) => {
    const isSelected = selection.keys.has(key);
    // Filtering the full list gives the fields in list order, whatever the order of the clicks,
    // and includes selected ones that the search hides. With A and C selected, dragging C takes
    // both, while dragging B takes B alone.
    const fields = listed.filter((entry) => (isSelected ? selection.keys.has(entry.key) : entry.key === key));
    writeDraggedFields(
      event,
      fields.map(({ field }) => field),
      fields.map(({ field }) => nameOf(field)).join(', '),
    );
    // A field from outside the selection replaces it, so that the marked fields are those being
    // dragged.
    if (!isSelected) setSelection({ keys: new Set([key]), anchor: key });
  };

  return (
    <section className="yqt-adhoc-data" aria-label={t('data')}>
      <header>
        <h2>{t('data')}</h2>
        <Button type="text" size="small" icon={<PlusOutlined />} onClick={onAddData}>
          {t('addData')}
        </Button>
      </header>
      <Input.Search
        allowClear
        size="small"
        placeholder={t('searchFields')}
        aria-label={t('searchFields')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <div className="yqt-adhoc-fields">
        {dataSets.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noData')} />}
        {dataSets.map(({ id, name }) => {
          // The colon keeps data set 1 from also claiming the fields of data set 12.
          const own = listed.filter(({ key, field }) => key.startsWith(`${id}:`) && isWanted(field));
          // A search opens every data set so that no match stays hidden; the folded ones are
          // remembered and close again once the word is cleared.
          const isOpen = word !== '' || !closed.has(String(id));
          return (
            <div key={id} className="yqt-adhoc-dataset">
              <button type="button" aria-expanded={isOpen} onClick={() => toggle(String(id))}>
                {isOpen ? <CaretDownOutlined /> : <CaretRightOutlined />}
                <span title={name}>{name}</span>
                {isLoading && <Spin size="small" />}
              </button>
              {isOpen &&
                own.map(({ key, field }) => (
                  <button
                    key={key}
                    type="button"
                    draggable
                    className={classes('yqt-adhoc-field', selection.keys.has(key) && 'is-selected')}
                    aria-pressed={selection.keys.has(key)}
                    title={nameOf(field)}
                    onClick={(event) => setSelection(selectField(selection, key, listed, event))}
                    onDoubleClick={() => onAddField(field)}
                    onKeyDown={(event) => {
                      if (event.key !== 'Enter') return;
                      // Otherwise Enter would also click the button and change the selection.
                      // Space still does so.
                      event.preventDefault();
                      onAddField(field);
                    }}
                    onDragStart={(event) => drag(event, key)}
                  >
                    <FieldTypeIcon field={field} />
                    <span>{nameOf(field)}</span>
                  </button>
                ))}
            </div>
          );
        })}
      </div>
      {children}
    </section>
  );
}
