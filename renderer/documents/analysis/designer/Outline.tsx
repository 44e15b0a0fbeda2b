/*
 * Gathers the headings of a document and lists them in a side panel that starts folded. The
 * position found with a heading is both its key in the list and what a press hands to onPick, so
 * the list has to be read again once the document changes.
 */
import { LeftOutlined, RightOutlined } from '@ant-design/icons';
import type { Node } from 'prosemirror-model';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';

export interface Heading {
  level: number;
  text: string;
  position: number;
}

/** The headings of the document itself, also those within quotes and the like. */
export function headingsOf(doc: Node): Heading[] {
  const found: Heading[] = [];
  doc.descendants((node, position) => {
    // A heading of nothing but spaces would be a button without a label, so it is left out.
    if (node.type.name === 'heading' && node.textContent.trim()) {
      found.push({ level: node.attrs.level, text: node.textContent, position });
    }
    // The answer says whether to look inside the node. Text blocks hold no further blocks, and a
    // table is passed over whole, so a heading in a cell is not listed.
    return !node.isTextblock && node.type.name !== 'table';
  });
  return found;
}

interface OutlineProps {
  headings: readonly Heading[];
  onPick(position: number): void;
}

export function Outline({ headings, onPick }: OutlineProps) {
  const { t } = useTranslation('pages/analysisDocument');
  const [isOpen, setOpen] = useState(false);
  const label = t(isOpen ? 'hideOutline' : 'showOutline');
  return (
    <aside className="yqt-document-outline" data-open={isOpen || undefined} aria-label={t('outline')}>
      <button
        type="button"
        className="yqt-document-outline-tab"
        title={label}
        aria-label={label}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {isOpen ? <RightOutlined /> : <LeftOutlined />}
      </button>
      {isOpen && (
        <nav>
          <h2>{t('outline')}</h2>
          {headings.map(({ level, text, position }) => (
            <button
              key={position}
              type="button"
              style={{ paddingLeft: 4 + 12 * level }}
              title={text}
              onClick={() => onPick(position)}
            >
              {text}
            </button>
          ))}
          {headings.length === 0 && <p>{t('noHeadings')}</p>}
        </nav>
      )}
    </aside>
  );
}
