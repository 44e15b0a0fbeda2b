import { BarChartOutlined, DeleteOutlined } from '@ant-design/icons';
import { Button, Collapse, Form, Input, type InputRef, Select } from 'antd';
import { use, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import { recordOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { fieldOf } from '../components/fields';
import { readDocument } from '../readDocument';
import type { FieldRef, HtmlBiComponent } from '../types';
import { removeComponent } from './addComponent';
import { AGGREGATES, viewChoices } from './choices';
import { componentOf, DraftsContext, useDraft } from './drafts';
import { chosenIn, withChosen, withComponent, withFormat, withType } from './editComponent';
import { SourceFields } from './SourceFields';
import { JsonField, TextField } from './TextField';
import type { EditedPage } from './useEditedPage';
import type { SourceSchemas } from './useSources';

interface ComponentPanelProps {
  id: string;
  component: HtmlBiComponent;
  page: EditedPage;
  sources: SourceSchemas;
  /** Opens the designer of its widget. */
  onDesign(): void;
}

/** Units of figures, by the divisor. */
const SCALES: Readonly<Record<string, number | undefined>> = { '': undefined, 千: 1e3, 万: 1e4, 百万: 1e6, 亿: 1e8 };

/** All that can be set of one component. */
export function ComponentPanel({ id, component, page, sources, onDesign }: ComponentPanelProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { kind, view, query } = component;
  const change = (next: HtmlBiComponent, key?: string) =>
    page.edit(withComponent(page.document, id, next), key && `${id} ${key}`);
  const format = recordOf(view.props?.format);
  const hasDraft = useStore(use(DraftsContext), (drafts) => Object.keys(drafts).some((one) => componentOf(one) === id));
  const fields = sources.get(String(query.source))?.fields ?? [];
  const aggregateOf = (field: string | FieldRef) => (typeof field === 'string' ? 'sum' : (field.aggregate ?? 'sum'));
  const setAggregate = (place: number, aggregate: string) => {
    const changed = query.measures[place]!;
    const measure = { ...(typeof changed === 'string' ? { field: changed } : changed), aggregate };
    void change({ ...component, query: { ...query, measures: query.measures.with(place, measure) } });
  };
  /** What an author has written by hand may lack some lists. */
  const changeByHand = (next: object) =>
    page.edit(readDocument(withComponent(page.document, id, { ...component, ...next }))!);
  return (
    <Form layout="vertical" className="yqt-html-bi-panel">
      <header>
        <h2 title={id}>{id}</h2>
        {view.renderer === 'lmchart' && (
          <Button size="small" icon={<BarChartOutlined />} onClick={onDesign}>
            {t('design')}
          </Button>
        )}
        <Button
          size="small"
          icon={<DeleteOutlined />}
          title={t('remove')}
          aria-label={t('remove')}
          onClick={() => void page.edit(removeComponent(page.document, id))}
        />
      </header>
      {kind !== 'filter' && (
        <Form.Item label={t('type')}>
          <Select
            aria-label={t('type')}
            showSearch={{ optionFilterProp: 'label' }}
            value={view.type}
            options={viewChoices(kind, t)}
            onChange={(type) => void change(withType(component, type))}
          />
        </Form.Item>
      )}
      <SourceFields
        kind={kind}
        value={chosenIn(component)}
        sources={sources}
        onChange={(next) => void change(withChosen(component, next, fields))}
      />
      {kind !== 'filter' &&
        query.measures.map((measure, place) => (
          <Form.Item key={place} label={t('aggregateOf', { name: fieldOf(measure) })}>
            <Select
              aria-label={t('aggregateOf', { name: fieldOf(measure) })}
              value={aggregateOf(measure)}
              options={AGGREGATES.map((one) => ({ value: one, label: t(`aggregates.${one}`) }))}
              onChange={(next) => setAggregate(place, String(next))}
            />
          </Form.Item>
        ))}
      {kind === 'value' && view.renderer === 'text' && (
        <div className="yqt-html-bi-format">
          <Form.Item label={t('unit')}>
            <Select
              aria-label={t('unit')}
              value={String(format.unit ?? '')}
              options={Object.keys(SCALES).map((one) => ({ value: one, label: one || t('none') }))}
              onChange={(unit) => void change(withFormat(withFormat(component, 'unit', unit), 'scale', SCALES[unit]))}
            />
          </Form.Item>
          <Form.Item label={t('decimals')}>
            <NumberInput
              aria-label={t('decimals')}
              min={0}
              max={20}
              precision={0}
              value={format.precision as number | undefined}
              onChange={(precision) => void change(withFormat(component, 'precision', precision), 'precision')}
            />
          </Form.Item>
          <Form.Item label={t('prefix')}>
            <PrefixInput
              place={`${id}/prefix`}
              value={String(format.prefix ?? '')}
              onApply={(prefix) => void change(withFormat(component, 'prefix', prefix))}
            />
          </Form.Item>
        </div>
      )}
      <Collapse
        ghost
        defaultActiveKey={hasDraft ? ['advanced'] : []}
        items={[
          {
            key: 'advanced',
            label: t('advanced'),
            children: (
              <>
                <JsonField
                  place={`${id}/props`}
                  label={t('json.props')}
                  value={view.props}
                  onApply={(props) => changeByHand({ view: { ...view, props } })}
                />
                {view.renderer === 'echarts' && (
                  <JsonField
                    place={`${id}/option`}
                    label={t('json.option')}
                    value={view.option}
                    onApply={(option) => changeByHand({ view: { ...view, option } })}
                  />
                )}
                <JsonField
                  place={`${id}/view`}
                  label={t('json.view')}
                  value={{ ...view, props: undefined, option: undefined }}
                  onApply={(next) => {
                    const { props, option } = view;
                    return changeByHand({ view: { ...next, ...(props && { props }), ...(option && { option }) } });
                  }}
                />
                <JsonField
                  place={`${id}/query`}
                  label={t('json.query')}
                  value={query}
                  onApply={(next) => changeByHand({ query: next })}
                />
              </>
            ),
          },
        ]}
      />
    </Form>
  );
}

interface PrefixInputProps {
  place: string;
  value: string;
  onApply(text: string): void;
}

/** Saved when its author goes on. One that was left behind by a login has the focus again. */
function PrefixInput({ place, value, onApply }: PrefixInputProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { draft, write } = useDraft(place, value);
  const field = useRef<InputRef>(null);
  useEffect(() => {
    if (draft) field.current?.focus();
  }, []);
  return (
    <Input
      ref={field}
      aria-label={t('prefix')}
      value={draft?.text ?? value}
      onChange={({ target }) => write(target.value)}
      onBlur={() => {
        if (draft) onApply(draft.text);
        write(undefined);
      }}
    />
  );
}

/** What belongs to the page as a whole. */
export function PagePanel({ page }: Pick<ComponentPanelProps, 'page'>) {
  const { t } = useTranslation('pages/htmlBi');
  const { document, edit } = page;
  const text = (name: 'body_html' | 'css', language: 'html' | 'css', height: number | string) => (
    <TextField
      place={`/${name}`}
      label={t(`texts.${name}`)}
      language={language}
      height={height}
      value={document.page[name] ?? ''}
      onApply={(value) => edit({ ...document, page: { ...document.page, [name]: value } })}
    />
  );
  return (
    <div className="yqt-html-bi-panel">
      {text('body_html', 'html', 'max(320px, 40vh)')}
      {text('css', 'css', 200)}
      <JsonField
        place="/interactions"
        label={t('json.interactions')}
        value={document.interactions}
        onApply={(interactions) => edit(readDocument({ ...document, interactions })!)}
      />
    </div>
  );
}
