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
  followAddress(link.getAttribute('href') ?? '');
}

/** Pages open beside this one, and a mail begins in the program that the system has for it. */
export function followAddress(address: string): void {
  if (/^mailto:/i.test(address)) location.assign(address);
  else openAddress(address);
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
