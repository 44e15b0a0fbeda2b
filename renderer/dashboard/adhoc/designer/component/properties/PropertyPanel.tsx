/*
 * Joins a form that lives outside React to the settings of a component. The form is laid out from
 * what the widget's type offers on the open tab and put into an empty div. Each edit is compared
 * with the settings before it, and only the difference goes up as a new config. The widget that
 * comes back from such an edit must not rebuild the form, while a change from elsewhere does.
 */
import { Tabs } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LMChart } from '../../../../../charts/core/LMChart';
import { themeManager } from '../../../../../charts/core/theme/ThemeManager';
import type { ChartOptionV2 } from '../../../../../contracts/widget';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import { layOut } from '../../../../designer-panels';
import type { Form } from '../../../../designer-panels/contracts';
import { panelContext } from './context';
import { changesOf, collected, openProperties, type PropertyTab, withSettings } from './store';

interface PropertyPanelProps {
  config: ComponentPageConfig;
  widget: ChartOptionV2;
  /** The widget that is drawn, where there is one. */
  drawn(): LMChart | undefined;
  onChange(config: ComponentPageConfig, key: string): void;
  children?: React.ReactNode;
}

/** All that can be set of the component. What its type brings stays as it is until its author changes it. */
export function PropertyPanel({ config, widget, drawn, onChange, children }: PropertyPanelProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const [tab, setTab] = useState<PropertyTab>('chart');
  const place = useRef<HTMLDivElement>(null);
  // The form's callback outlives the render that made it, so it reads the config and the widget
  // here. This effect stands before the one that builds the form, which therefore starts from
  // current values.
  const latest = useRef({ config, widget, drawn, onChange });
  useEffect(() => {
    latest.current = { config, widget, drawn, onChange };
  });
  const form = useRef<Form>(undefined);
  /** The form knows already what its own edit has made of the widget. */
  const hasEdited = useRef(false);
  const { type, chartConfig, container, dimensions, measures } = widget;
  // The settings are compared by content: a new widget object with equal settings leaves the form
  // alone. On the container tab a change of the chart's own settings doesn't count.
  const text = useMemo(
    () => JSON.stringify([tab, type, tab === 'chart' ? [chartConfig, dimensions, measures] : container]),
    [tab, type, chartConfig, container, dimensions, measures],
  );

  useEffect(() => {
    const isOwn = hasEdited.current && form.current !== undefined;
    hasEdited.current = false;
    if (isOwn || text === '') return;
    const context = panelContext(
      () => latest.current.widget,
      () => latest.current.drawn(),
    );
    const settings = openProperties(latest.current.widget, tab);
    // The state that the next edit is compared with. It moves on with each edit, so a second edit
    // reports its own change and not the first one again.
    let before = collected(latest.current.widget, tab);
    const next = layOut(settings?.items ?? [], context, (_item, path) => {
      const after = collected(settings!.store(latest.current.widget), tab);
      const changes = changesOf(before, after);
      if (Object.keys(changes).length === 0) return;
      before = after;
      hasEdited.current = true;
      latest.current.onChange(withSettings(latest.current.config, tab, changes), `${tab}:${path}`);
    });
    form.current?.destroy();
    form.current = next;
    place.current!.append(next.el);
  }, [text, tab]);
  // This stands apart from the effect above because a cleanup there would also run after the
  // form's own edits and destroy it while somebody is typing.
  useEffect(
    () => () => {
      form.current?.destroy();
      form.current = undefined;
    },
    [],
  );

  useEffect(() => {
    const paint = () => themeManager.applyCSS(place.current);
    paint();
    return themeManager.onChange(paint);
  }, []);

  return (
    <section className="yqt-adhoc-properties" aria-label={t('properties')}>
      <Tabs
        size="small"
        centered
        activeKey={tab}
        items={[
          { key: 'chart', label: t('property') },
          { key: 'container', label: t('style') },
        ]}
        onChange={(key) => setTab(key as PropertyTab)}
      />
      {tab === 'chart' && children}
      <div ref={place} className="yqt-adhoc-form" />
    </section>
  );
}
