/*
 * Edits one component of the page, or the texts of the page itself. Each control builds a new
 * component from the current one and sends it through `change`, which puts it into the document
 * and hands that to the edited page; nothing is altered in place. Texts go another way: they stay
 * drafts in the shared store until they are taken. The panel reads the same store to decide
 * whether the advanced section starts open.
 */
import { BarChartOutlined, DeleteOutlined } from '@ant-design/icons';
import { Button, Collapse, Form, Input, type InputRef, Select } from 'antd';
import { use, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import { unitStyle } from '../../../charts/core/data/format/steps';
import { recordOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { CHINESE_UNITS } from '../../chineseUnits';
import { fieldOf } from '../components/fields';
import type { FieldRef, HtmlBiComponent } from '../types';
import { removeComponent } from './addComponent';
import { AGGREGATES, viewChoices } from './choices';
import { DraftsContext, placesOf, useText } from './drafts';
import { chosenIn, withChosen, withComponent, withFormat, withType } from './editComponent';
import { SourceFields } from './SourceFields';
import { TextField } from './TextField';
import { componentOf, type Place } from './texts';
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

/** All that can be set of one component. */
export function ComponentPanel({ id, component, page, sources, onDesign }: ComponentPanelProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { kind, view, query } = component;
  // With a key, the edit is named by component and setting, such as `c1 precision`. Only the
  // decimals give one; the other controls pass none.
  const change = (next: HtmlBiComponent, key?: string) =>
    page.edit(withComponent(page.document, id, next), key && `${id} ${key}`);
  const format = recordOf(view.props?.format);
  // Used for the first state of the collapsed section only, which `Collapse` reads when it is
  // mounted. The designer mounts a new panel for each chosen component, so this is decided anew
  // for each.
  const hasDraft = useStore(use(DraftsContext), (drafts) => placesOf(drafts).some((one) => componentOf(one) === id));
  // The names are matched to the keys of `CHINESE_UNITS` by position, so both lists must keep the
  // same order and length.
  const { units: unitNames = [] } = unitStyle('tenThousand');
  // Sources are looked up by text, hence `String`. Until the source is known the list is empty,
  // and `withChosen` has no fields to look names up in.
  const fields = sources.get(String(query.source))?.fields ?? [];
  // A measure without an aggregate is shown as a sum, whether it is a bare field name or an
  // object. Showing it writes nothing into the document.
  const aggregateOf = (field: string | FieldRef) => (typeof field === 'string' ? 'sum' : (field.aggregate ?? 'sum'));
  const setAggregate = (place: number, aggregate: string) => {
    // `place` comes from mapping this same list, so there is a measure at it.
    const changed = query.measures[place]!;
    // A bare name becomes an object first, since only that can hold an aggregate: `金额` with `sum`
    // gives `{ field: '金额', aggregate: 'sum' }`. An object keeps its other settings, such as its
    // name.
    const measure = { ...(typeof changed === 'string' ? { field: changed } : changed), aggregate };
    // `with` returns a copy of the list, so the document that is being shown keeps its own
    // measures.
    void change({ ...component, query: { ...query, measures: query.measures.with(place, measure) } });
  };
  // Filters have neither a type to choose nor aggregates, and the format fields belong to values
  // drawn as text. A unit sets `unit` and `scale` in one change, because the sign and the division
  // of the number must agree. The key of a measure is its place, so two measures of the same field
  // do not collide.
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
              options={[
                { value: '', label: t('none') },
                ...Object.keys(CHINESE_UNITS).map((unit, place) => ({ value: unit, label: unitNames[place] })),
              ]}
              onChange={(unit) =>
                void change(withFormat(withFormat(component, 'unit', unit), 'scale', CHINESE_UNITS[unit]))
              }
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
            <PrefixInput place={`${id}/prefix`} page={page} />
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
                <TextField place={`${id}/props`} page={page} />
                {view.renderer === 'echarts' && <TextField place={`${id}/option`} page={page} />}
                <TextField place={`${id}/view`} page={page} />
                <TextField place={`${id}/query`} page={page} />
              </>
            ),
          },
        ]}
      />
    </Form>
  );
}

/** Saved when its author goes on. One that was left behind by a login has the focus again. */
function PrefixInput({ place, page }: { place: Place; page: EditedPage }) {
  // Typing only writes the draft; the page is changed by `take`.
  const { label, text, write, isDraft, take } = useText(place, page);
  const field = useRef<InputRef>(null);
  // Runs once, so it finds only a draft begun before this input was mounted. Taking the text
  // depends on leaving the field: without the focus, such a draft would wait here with no blur to
  // save it.
  useEffect(() => {
    if (isDraft) field.current?.focus();
  }, []);
  // A blur without a draft does nothing, so walking through the field with the Tab key causes no
  // edit.
  return (
    <Input
      ref={field}
      aria-label={label}
      value={text}
      onChange={({ target }) => write(target.value)}
      onBlur={() => isDraft && take()}
    />
  );
}

/** What belongs to the page as a whole. */
export const PagePanel = ({ page }: Pick<ComponentPanelProps, 'page'>) => (
  <div className="yqt-html-bi-panel">
    <TextField place="/body_html" page={page} height="max(320px, 40vh)" />
    <TextField place="/css" page={page} height={200} />
    <TextField place="/interactions" page={page} />
  </div>
);
