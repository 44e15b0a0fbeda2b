/*
 * Turns the stored value of a record's field into a compact row of at most three buttons. Both
 * modes read the value through `normalizeFileItems`; pictures then open an enlarged preview, and
 * files open a panel with the full list. For pictures, the row height comes from a style property
 * and the cell width from the box, and each loaded image reports its natural size, from which the
 * widths are shared out anew.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useElementSize } from '../hooks/useElementSize';
import { fileTypeIcon } from '../icons/fileTypes';
import { ChoicePanel } from '../menu/ChoicePanel';
import { FileRow } from './FileRow';
import { type AttachmentItem, normalizeFileItems } from './fileEntries';
import { ImagePreview } from './ImagePreview';
import { allocateWidths, calculateDisplaySize, getInnerSize } from './thumbnails';
import './files.css';

interface AttachmentCellProps {
  /** As a form stores it. */
  value: unknown;
  mode: 'image' | 'attachment';
}

/**
 * With five entries, three buttons are drawn and the third one also carries "+2".
 */
const MOST_SHOWN = 3;
/** Above and below the pictures of a row. */
const PADDING = 8;

/** The files or pictures of a record, in a cell of a table. Rows leave clicks on its buttons to them. */
export function AttachmentCell({ value, mode }: AttachmentCellProps) {
  // Keeps the same array while `value` is the same, which the memo in `Pictures` depends on.
  const items = useMemo(() => normalizeFileItems(value), [value]);
  if (!items.length) return null;
  return mode === 'image' ? <Pictures items={items} /> : <Files items={items} />;
}

function Pictures({ items }: { items: AttachmentItem[] }) {
  const [boxRef, box] = useElementSize<HTMLDivElement>();
  const [rowHeight, setRowHeight] = useState(0);
  const [widths, setWidths] = useState<Record<string, number>>({});
  // The place within `images`, not within `items`; 0 is an open preview, so closed has to be
  // `undefined`.
  const [previewed, setPreviewed] = useState<number>();
  const images = useMemo(() => items.filter(({ isImage }) => isImage), [items]);
  const shown = items.slice(0, MOST_SHOWN);
  const inner = getInnerSize({ width: box.width, height: 0 }, rowHeight);
  const height = inner.height - PADDING;
  const allocated = allocateWidths(
    shown.map(({ url }) => widths[url]),
    images.length,
    inner.width,
  );
  // At a height of 32, a picture of 400 by 100 gets a width of 128. Until its image has loaded, a
  // picture's width is `undefined`.
  const measure = (url: string, { naturalWidth, naturalHeight }: HTMLImageElement) => {
    const { width } = calculateDisplaySize({ width: naturalWidth, height: naturalHeight }, height);
    // Built on the latest state, since several pictures may load before the next render.
    setWidths((known) => ({ ...known, [url]: width }));
  };
  return (
    <div
      className="attachmentCell yqt-attachments"
      ref={(element) => {
        // This callback is a new function on each render, so React attaches it again each time.
        // Setting an unchanged number, even `NaN`, starts no further render, which is what lets
        // the cell come to rest.
        if (element)
          setRowHeight(Number.parseFloat(getComputedStyle(element).getPropertyValue('--qn-table-row-height')));
        return boxRef(element);
      }}
    >
      {shown.map((item, place) => (
        <button
          type="button"
          key={item.url}
          title={item.name}
          aria-label={item.name}
          style={{ width: allocated[place], height }}
          onClick={() => setPreviewed(Math.max(0, images.indexOf(item)))}
        >
          <img src={item.url} alt="" loading="lazy" onLoad={({ currentTarget }) => measure(item.url, currentTarget)} />
          {place === MOST_SHOWN - 1 && items.length > MOST_SHOWN && <span>+{items.length - MOST_SHOWN}</span>}
        </button>
      ))}
      {previewed !== undefined && <ImagePreview images={images} current={previewed} onChange={setPreviewed} />}
    </div>
  );
}

function Files({ items }: { items: AttachmentItem[] }) {
  return (
    <ChoicePanel placement="bottomLeft" content={() => <FileList items={items} />}>
      <div className="attachmentCell yqt-attachments">
        {items.slice(0, MOST_SHOWN).map((item, place) => {
          // `type` is kept without its dot, so "pdf" is looked up as ".pdf".
          const Icon = fileTypeIcon(`.${item.type}`);
          return (
            <button
              type="button"
              key={item.url}
              className="yqt-attachment-file"
              title={item.name}
              aria-label={item.name}
            >
              <Icon width={20} height={20} />
              {place === MOST_SHOWN - 1 && items.length > MOST_SHOWN && <span>+{items.length - MOST_SHOWN}</span>}
            </button>
          );
        })}
      </div>
    </ChoicePanel>
  );
}

function FileList({ items }: { items: readonly AttachmentItem[] }) {
  const { t } = useTranslation('components/files');
  return (
    <ul className="yqt-file-list">
      {items.map((item) => (
        <FileRow key={item.url} item={item} saveText={t('downloadFile', { name: item.name })} />
      ))}
    </ul>
  );
}
