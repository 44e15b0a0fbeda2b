/*
 * Splits the open entries by the measured width of the strip: stripOf gives the labels that fit,
 * and the rest go to a searchable panel. The component holds no list of its own. Clicks and keys
 * go out through onSelect and onClose, and the new labels and activeId come back as props. Only
 * focus and the search text live here. One tab at a time can be reached with the Tab key, and
 * arrow keys move between the others.
 */
import { CloseOutlined, DownOutlined } from '@ant-design/icons';
import { Button, Empty, Input } from 'antd';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useElementSize } from '../../shell/ui/hooks/useElementSize';
import { ChoicePanel } from '../../shell/ui/menu/ChoicePanel';
import { entryIcon } from '../catalogue/icons';
import { type HistoryLabel, stripOf } from './tabs';

interface TabStripProps {
  labels: readonly HistoryLabel[];
  /**
   * May name a label that has no room in the strip: stripOf goes by position, not by what is
   * active.
   */
  activeId?: string;
  onSelect(id: string): void;
  onClose(id: string): void;
}

/** The open entries: the newest as tabs, the others in a list behind them. */
export function TabStrip({ labels, activeId, onSelect, onClose }: TabStripProps) {
  const { t } = useTranslation('pages/dataPortal');
  const [boxRef, { width }] = useElementSize<HTMLDivElement>();
  // The last labels win. At 338 px, (338 - 40 + 10) / 154 gives room for two tabs; at a width of 0
  // all labels go to the list behind.
  const { historyLabel, historyLabelMore } = stripOf(labels, width);
  const tabs = useRef<HTMLDivElement>(null);
  // The one tab with tabIndex 0. If the active entry is in the list behind, the last tab takes
  // over, or else no tab could be reached by keyboard.
  const reachable = historyLabel.some(({ id }) => id === activeId) ? activeId : historyLabel.at(-1)?.id;

  // Whoever closes by keyboard goes on at the tab that shows then.
  const hasClosed = useRef(false);
  useEffect(() => {
    // The flag stays set until the active tab is in the strip, because the new props arrive only
    // after the key was handled and there may be no selected tab to focus yet.
    if (!hasClosed.current || reachable !== activeId) return;
    hasClosed.current = false;
    tabs.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  }, [reachable, activeId]);

  function move(event: KeyboardEvent, place: number): void {
    const { key } = event;
    const last = historyLabel.length - 1;
    // Any other key gives undefined, which ends as index -1 below and so finds no label.
    const target = { ArrowLeft: place - 1, ArrowRight: place + 1, Home: 0, End: last }[key];
    // Wraps around. With three tabs, ArrowLeft on place 0 gives -1 and so place 2; ArrowRight on
    // place 2 gives 3, which is more than last, and so place 0.
    const label = historyLabel[target === -1 ? last : (target ?? -1) > last ? 0 : (target ?? -1)];
    if (key === 'Delete') {
      hasClosed.current = true;
      onClose(historyLabel[place]!.id);
    } else if (label) {
      onSelect(label.id);
      tabs.current?.querySelectorAll<HTMLElement>('[role="tab"]')[historyLabel.indexOf(label)]?.focus();
    } else return;
    // Reached only by keys that were handled; others return before, so that Tab and Enter keep
    // their usual effect.
    event.preventDefault();
  }

  return (
    <div className="yqt-portal-strip" ref={boxRef}>
      <div ref={tabs} role="tablist" aria-label={t('yidakai')}>
        {historyLabel.map((one, place) => (
          <div key={one.id} className="yqt-portal-tab" data-active={one.id === activeId || undefined}>
            <button
              type="button"
              role="tab"
              aria-selected={one.id === activeId}
              tabIndex={one.id === reachable ? 0 : -1}
              title={one.label}
              onClick={() => onSelect(one.id)}
              onKeyDown={(event) => move(event, place)}
            >
              {entryIcon(one.type)}
              <span>{one.label}</span>
            </button>
            <CloseButton label={one} onClose={onClose} />
          </div>
        ))}
      </div>
      {historyLabelMore.length > 0 && (
        <More labels={historyLabelMore} activeId={activeId} onSelect={onSelect} onClose={onClose} />
      )}
    </div>
  );
}

function CloseButton({ label, onClose }: { label: HistoryLabel; onClose(id: string): void }) {
  const { t } = useTranslation('pages/dataPortal');
  return (
    <button
      type="button"
      className="yqt-portal-close"
      tabIndex={-1} // by keyboard the tab itself closes
      aria-label={t('guanbi', { name: label.label })}
      onClick={(event) => {
        // Ends the click here, so that closing does not also count as a click on what surrounds
        // the button.
        event.stopPropagation();
        onClose(label.id);
      }}
    >
      <CloseOutlined />
    </button>
  );
}

/** The tabs that have no room in the strip. */
function More({ labels, activeId, onSelect, onClose }: TabStripProps) {
  // The first namespace is the default; texts of the second need the prefix "common:".
  const { t } = useTranslation(['pages/dataPortal', 'common']);
  // Lives outside the panel's content, hence the reset in onOpenChange: each opening starts with
  // the whole list.
  const [search, setSearch] = useState('');
  // Found only while the active entry is hidden here; the button then carries its mark and its
  // title.
  const active = labels.find(({ id }) => id === activeId);
  // An empty search matches every label. " Sal " finds "Sales", as case and outer blanks do not
  // count.
  const found = labels.filter(({ label }) => label.toLowerCase().includes(search.trim().toLowerCase()));
  return (
    <ChoicePanel
      placement="bottomRight"
      onOpenChange={() => setSearch('')}
      content={(close) => (
        <div className="yqt-portal-more yqt-plain-buttons">
          <Input
            allowClear
            placeholder={t('common:sousuo')}
            value={search}
            onChange={({ target }) => setSearch(target.value)}
          />
          <ul>
            {found.map((one) => (
              <li key={one.id} data-active={one.id === activeId || undefined}>
                <button
                  type="button"
                  title={one.label}
                  onClick={() => {
                    close();
                    onSelect(one.id);
                  }}
                >
                  {entryIcon(one.type)}
                  <span>{one.label}</span>
                </button>
                <CloseButton label={one} onClose={onClose} />
              </li>
            ))}
          </ul>
          {found.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} />}
        </div>
      )}
    >
      <Button
        type="text"
        className="yqt-portal-more-button"
        data-active={active ? true : undefined}
        icon={<DownOutlined />}
        title={active?.label}
        aria-label={t('gengduo', { total: labels.length })}
      />
    </ChoicePanel>
  );
}
