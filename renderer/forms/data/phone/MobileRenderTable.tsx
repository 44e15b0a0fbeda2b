/*
 * Shows the table's records as a scrolling list of cards for narrow screens. Display rows are
 * reduced to one per record, and the form's own fields fill each card. A card near the end serves
 * as a sentinel: when it scrolls into reach, the shared table is asked for more, and the longer
 * list moves the sentinel further down.
 */
import { Empty, Spin } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { isEmptyValue } from '../../render/displayValue';
import { cellValue, type DisplayRow, keyOfRecord, type RecordRow } from '../model/displayRows';
import type { RecordField } from '../model/fields';
import { cellOf } from '../table/columns';
import { useRecordsTable, useTable } from '../table/RecordsTable';
import { useNames } from '../table/useNames';

interface MobileRenderTableProps {
  rows: readonly DisplayRow[];
  fields: readonly RecordField[];
  selected: readonly FormRecord[];
  onOpen(row: DisplayRow): void;
}

/** The next records come when so many cards are left. */
const LEFT = 5;

/** A card for each record. Further ones come while the user scrolls. */
export function MobileRenderTable({ rows, fields, selected, onOpen }: MobileRenderTableProps) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  const isLoading = useTable((state) => state.isLoading);
  const hasFailed = useTable((state) => state.hasFailed);
  const isRefused = useTable((state) => state.isRefused);
  const names = useNames();
  const sentinel = useRef<HTMLLIElement>(null);
  // Group headings and the rows that merely continue a record are skipped: spans of 4, 0, 0, 0
  // give one card.
  const cards = rows.filter((row): row is RecordRow => !row.group && row.span > 0);
  const own = fields.filter(({ subTable }) => subTable === undefined);
  // Record keys can be matched with `row.key` below because the first row of a record has the
  // record's key, '1' and not '1/1'.
  const chosen = new Set(selected.map(keyOfRecord));
  // With 20 cards this is index 15, so four more follow it; with five or fewer it is the first
  // card.
  const watched = Math.max(0, cards.length - LEFT);

  useEffect(() => {
    const card = sentinel.current;
    if (!card) return undefined;
    // A quick swipe may jump over the card: it counts also when it lies above the view.
    const reach = { root: card.parentElement, rootMargin: '1000000px 0px 0px' };
    // A new observer reports its target's position at once. Setting it up again after
    // `cards.length` or `isLoading` changes therefore loads further records even if the user
    // doesn't scroll.
    const observer = new IntersectionObserver((seen) => seen.at(-1)?.isIntersecting && table.loadMore(), reach);
    observer.observe(card);
    return () => observer.disconnect();
  }, [table, cards.length, isLoading]);

  const retry = <LoadFailed title={t('loadFailed')} onRetry={() => table.search()} />;
  if (!cards.length) {
    if (hasFailed && !isLoading) return retry;
    return isLoading ? (
      <Spin />
    ) : (
      <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t(isRefused ? 'refused' : 'nothing')} />
    );
  }
  return (
    <ul className="yqt-record-cards" aria-busy={isLoading}>
      {cards.map((row, place) => {
        // The first field becomes the button's text, with the record's key in its place when
        // empty; other empty fields are left out.
        const [title, ...others] = own.map((field) => {
          return { field, content: isEmptyValue(cellValue(row, field)) ? null : cellOf(row, field, names) };
        });
        return (
          <li
            key={row.key}
            ref={place === watched ? sentinel : undefined}
            data-selected={chosen.has(row.key) || undefined}
          >
            <button type="button" onClick={() => onOpen(row)}>
              {title?.content || keyOfRecord(row.record)}
            </button>
            <dl>
              {others
                .filter(({ content }) => content)
                .map(({ field, content }) => (
                  <div key={field.path}>
                    <dt>{field.title}</dt>
                    <dd>{content}</dd>
                  </div>
                ))}
            </dl>
          </li>
        );
      })}
      {hasFailed && !isLoading && <li>{retry}</li>}
    </ul>
  );
}
