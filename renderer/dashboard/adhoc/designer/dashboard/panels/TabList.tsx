/*
 * Edits the tabs of one container widget and keeps the canvas showing the tab being worked on. The
 * list is read from the widget's chart at each render, and changes go back through board.edit as a
 * whole new configuration built by withTabs. Local state holds just which tab was last shown and
 * the name being typed. Adding and removing change the configuration first and switch the canvas
 * afterwards, so that the tab to be shown already exists.
 */
import {
  CheckCircleFilled,
  DeleteOutlined,
  DownOutlined,
  PlusOutlined,
  RightCircleOutlined,
  UpOutlined,
} from '@ant-design/icons';
import { Button, Input, Tooltip } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BiTabConfig } from '../../../../../contracts/dashboard';
import { recordOf } from '../../../../../kernel/records';
import { feedback } from '../../../../../shell/core/feedback';
import { showConfirm } from '../../../../../shell/ui/dialog/showConfirm';
import { reassignSlot } from '../../../../canvas/edits/slots';
import { normalizeBiTabConfig } from '../../../../runtime/containers/tabs/config';
import type { Board } from '../Board';

const LONGEST = 32;

/** The tabs of a container: shown, named, moved, added and taken out. */
export function TabList({ board, id }: { board: Board; id: string }) {
  const { t } = useTranslation('pages/adHocDashboard');
  const { canvas, dashboard } = board;
  // The id must belong to a widget on the canvas; there is no fallback for a missing one.
  const { chart } = canvas.getControl(id)!;
  const tabs = normalizeBiTabConfig(recordOf(chart.chartConfig).biTabConfig);
  const { items } = tabs;
  const [chosen, setChosen] = useState(() => dashboard.charts[id]?.getActiveSlotId?.());
  // The chosen tab may have gone since, or none may have been reported at first; the default tab
  // is then marked instead.
  const active = items.some((tab) => tab.id === chosen) ? chosen : tabs.defaultActiveId;

  /** An emptied name is about to get another one. */
  const [typed, setTyped] = useState<{ id: string; title: string }>();

  const show = (slotId: string) => {
    canvas.setControlActiveSlot(id, slotId);
    setChosen(slotId);
  };
  // Replaces the tab settings of this container alone and leaves other charts as they are. The
  // second parameter lets a caller build on a configuration that it has already altered, as remove
  // does.
  const withTabs = (next: Partial<BiTabConfig>, config = board.config): typeof config => ({
    ...config,
    charts: config.charts.map((own) =>
      own.id === id
        ? { ...own, chartConfig: { ...own.chartConfig, biTabConfig: normalizeBiTabConfig({ ...tabs, ...next }) } }
        : own,
    ),
  });
  // The optional key goes to board.edit with the change. Typing passes the same key for each
  // letter in one tab's name; moving and adding pass none.
  const store = (next: Partial<BiTabConfig>, key?: string) =>
    board.edit({ kind: 'controlUpdate', chartIds: [id] }, withTabs(next), key);
  const move = (place: number, by: -1 | 1) => {
    // The tab is taken out first, and the new place counts in the shortened list. Moving A in [A,
    // B, C] by 1 gives [B, C], then an insert at 1 gives [B, A, C]. At the ends this would go
    // wrong, as an index of -1 counts from the back, so the buttons there are disabled.
    const moved = items.toSpliced(place, 1).toSpliced(place + by, 0, items[place]!);
    store({ items: moved });
  };
  const add = () => {
    const slotId = crypto.randomUUID();
    // The number in the title is one more than the count of tabs, while order counts from zero: a
    // third tab gets number 3 and order 2.
    store({ items: [...items, { id: slotId, title: t('newTab', { number: items.length + 1 }), order: items.length }] });
    show(slotId);
  };
  const remove = (place: number) => {
    // A container keeps at least one tab. The button is disabled for the last one as well.
    if (items.length < 2) return void feedback?.message.warning(t('lastTab'));
    const gone = items[place]!;
    // The tab before takes over, or the second one when the first is removed. It is also shown
    // afterwards, and becomes the default if the removed tab was.
    const neighbour = items[place === 0 ? 1 : place - 1]!;
    showConfirm({
      title: t('deleteTab'),
      content: t('deleteTabText'),
      onOk() {
        // The slot is reassigned first, and the tab is removed from the resulting configuration.
        // Passing next on matters: withTabs would otherwise start from board.config and lose the
        // reassignment. Both steps then land in a single edit.
        const { next } = reassignSlot(board.config, id, gone.id, neighbour.id);
        const defaultActiveId = tabs.defaultActiveId === gone.id ? neighbour.id : tabs.defaultActiveId;
        const left = withTabs({ items: items.filter((tab) => tab !== gone), defaultActiveId }, next);
        board.edit({ kind: 'layoutSlotUpdate', parentId: id }, left);
        show(neighbour.id);
      },
    });
  };

  return (
    <section className="yqt-adhoc-board-tabs" aria-label={t('tabs')}>
      <header>
        <h3>{t('tabs')}</h3>
        <Button type="text" size="small" icon={<PlusOutlined />} onClick={add}>
          {t('addTab')}
        </Button>
      </header>
      {items.map((tab, place) => (
        <div key={tab.id}>
          <Tooltip title={t('showTab')}>
            <Button
              size="small"
              shape="circle"
              type={tab.id === active ? 'primary' : 'text'}
              aria-label={t('showTabOf', { name: tab.title })}
              icon={tab.id === active ? <CheckCircleFilled /> : <RightCircleOutlined />}
              onClick={() => show(tab.id)}
            />
          </Tooltip>
          <Input
            size="small"
            maxLength={LONGEST}
            aria-label={t('tabName', { number: place + 1 })}
            value={typed?.id === tab.id ? typed.title : tab.title}
            onFocus={() => show(tab.id)}
            onBlur={() => setTyped(undefined)}
            onChange={({ target: { value: title } }) => {
              // The field shows the typed text until it loses focus, so it can be empty for a
              // while. A blank name is not stored: leaving the field then brings back the last
              // stored title.
              setTyped({ id: tab.id, title });
              if (title.trim()) store({ items: items.with(place, { ...tab, title }) }, `tab ${tab.id}`);
            }}
          />
          <Button
            size="small"
            type="text"
            disabled={place === 0}
            title={t('earlier')}
            aria-label={t('earlierTab', { name: tab.title })}
            icon={<UpOutlined />}
            onClick={() => move(place, -1)}
          />
          <Button
            size="small"
            type="text"
            disabled={place === items.length - 1}
            title={t('later')}
            aria-label={t('laterTab', { name: tab.title })}
            icon={<DownOutlined />}
            onClick={() => move(place, 1)}
          />
          <Button
            size="small"
            type="text"
            danger
            disabled={items.length === 1}
            title={t('deleteTab')}
            aria-label={t('deleteTabOf', { name: tab.title })}
            icon={<DeleteOutlined />}
            onClick={() => remove(place)}
          />
        </div>
      ))}
    </section>
  );
}
