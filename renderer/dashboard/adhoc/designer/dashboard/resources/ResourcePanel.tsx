/*
 * Shows the side panel from which an author places things on a dashboard: one tab lists the
 * analysis pages handed in, the other the grouped controls from the palette. Buttons in both tabs
 * get their behaviour from one helper, which turns a palette entry into a click that hands it to
 * the caller and a drag that carries it as JSON. The panel changes no dashboard itself, and the
 * search text is its only state.
 */
import { CloseOutlined } from '@ant-design/icons';
import { Empty, Input, Tabs } from 'antd';
import { type DragEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { pictureOf } from '../../../../../charts/types/catalogue';
import type { PaletteEntry } from '../../../../../contracts/designer';
import { ToolButton } from '../../../../../shell/ui/richText/tools';
import { DRAGGED } from '../../../../canvas/gestures/PaletteDrop';
import { entryPicture, paletteEntry } from '../../../../palette';
import type { ComponentPage } from '../../../chart/component';
import { t as engineText } from '../../../texts';
import { CONTROL_GROUPS, entryOf } from './palette';

interface ResourcePanelProps {
  pages: readonly ComponentPage[];
  /** Without a place: beside the last widget. */
  onAdd(entry: PaletteEntry): void;
  onClose(): void;
}

/** What can be placed: it is dragged onto the page, or comes with a click. */
export function ResourcePanel({ pages, onAdd, onClose }: ResourcePanelProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const [search, setSearch] = useState('');
  // Case and outer blanks don't count: " Sales " finds "Monthly sales". A blank search finds all
  // pages, since each name includes the empty string.
  const found = pages.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()));
  const dragged = (entry: PaletteEntry) => ({
    draggable: true,
    title: entry.text,
    onClick: () => onAdd(entry),
    // A drag can carry only strings, so the entry travels as JSON under the type that the drop
    // side looks for.
    onDragStart: ({ dataTransfer }: DragEvent) => dataTransfer.setData(DRAGGED, JSON.stringify(entry)),
  });
  // The picture inside a button is not draggable, or the browser would drag the image instead of
  // the button with its entry. Page ids become strings here, as part of that entry.
  const components = (
    <>
      <Input
        size="small"
        allowClear
        aria-label={t('searchComponents')}
        placeholder={t('searchComponents')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <div className="yqt-adhoc-board-components">
        {found.map(({ id, name, config: { chartType } }) => (
          <button key={id} type="button" {...dragged({ type: chartType, text: name, pageId: String(id) })}>
            <img src={pictureOf(chartType)} alt={paletteEntry(chartType)?.text ?? ''} draggable={false} />
            <span>{name}</span>
          </button>
        ))}
        {found.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noComponents')} />}
      </div>
    </>
  );
  const controls = CONTROL_GROUPS.map(({ title, types }) => (
    <section key={title}>
      <h3>{engineText(title)}</h3>
      <div className="yqt-adhoc-board-controls">
        {types.map((type) => {
          // Types that the palette doesn't know still get an entry here, with the type itself as
          // their text.
          const entry = entryOf(type);
          return (
            <button key={type} type="button" {...dragged(entry)}>
              <img src={entryPicture(entry)} alt="" draggable={false} />
              <span>{entry.text}</span>
            </button>
          );
        })}
      </div>
    </section>
  ));
  return (
    <section className="yqt-adhoc-board-resources" aria-label={t('resources')}>
      <header>
        <h2>{t('resources')}</h2>
        <ToolButton label={t('close')} icon={<CloseOutlined />} onClick={onClose} />
      </header>
      <Tabs
        size="small"
        centered
        items={[
          { key: 'components', label: t('components'), children: components },
          { key: 'controls', label: t('controls'), children: controls },
        ]}
      />
    </section>
  );
}
