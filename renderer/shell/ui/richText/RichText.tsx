import { type MouseEvent, useMemo } from 'react';
import { innerHtml } from '../../../kernel/html/markup';
import { openAddress } from '../../../platform/openAddress';
import { sanitizeRichTextHtml } from './richTextCleaner';
import './richText.css';

/** The links in shown markup open beside the page. */
export function openLink(event: MouseEvent<HTMLElement>): void {
  const link = (event.target as HTMLElement).closest('a[href]');
  if (!link) return;
  event.preventDefault();
  event.stopPropagation();
  openAddress(link.getAttribute('href') ?? '');
}

/** Text that was written with the editor. */
export function RichText({ value, className = '' }: { value: unknown; className?: string }) {
  const html = useMemo(() => sanitizeRichTextHtml(value), [value]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: links are pressed with the keyboard too
    <div className={`yqt-rich-text ${className}`} onClick={openLink} dangerouslySetInnerHTML={innerHtml(html)} />
  );
}

/** The same in a row of a table: as high as the row, and cut off there. */
export const RichTextCell = ({ value }: { value: unknown }) => (
  <RichText value={value} className="yqt-rich-text-cell" />
);
