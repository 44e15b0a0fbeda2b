/*
 * Shows three dialogs about one component: its facts or filters as a table, its height as a number
 * to edit, and its chart drawn large. None of them changes the document itself; the height goes
 * back to the caller through onSave. The facts are worked out anew at each render from the page
 * and the data sets. The enlarged chart is drawn outside React, by a ComponentDrawing whose life
 * is tied to an effect.
 */
import { Descriptions, Empty } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet, ShelfField } from '../../../../contracts/workspace';
import { type ComponentPage, widgetOfPage } from '../../../../dashboard/adhoc/chart/component';
import { describeConditions } from '../../../../dashboard/adhoc/query/describeConditions';
import { nameOf } from '../../../../dashboard/adhoc/query/fields';
import { paletteEntry } from '../../../../dashboard/palette';
import type { TextIn } from '../../../../locales/texts';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import { h } from '../../../../widgets/base/h';
import { ComponentDrawing, type DrawingContext } from '../../components/ComponentDrawing';
import { clampDocumentComponentHeight, HIGHEST, LOWEST } from '../../components/size';

interface Facts {
  page: ComponentPage;
  dataSets: readonly AdHocDataSet[];
}

/**
 * The kind picks both the source of the rows and the way they are labelled: 'info' labels are text
 * keys to translate, 'filter' labels are field names shown as they are.
 */
interface FactsDialogProps extends Facts {
  kind: 'info' | 'filter';
  title: string;
  onClose(): void;
}

/** What a component is made of, or what it leaves out. */
export function FactsDialog({ kind, title, page, dataSets, onClose }: FactsDialogProps) {
  const { t } = useTranslation(['pages/analysisDocument', 'pages/adHocDashboard']);
  // Only the filters can come out empty, as describe gives its rows even when a value is just a
  // dash. So the "no filters" text fits whenever there are no rows.
  const facts = kind === 'info' ? describe({ page, dataSets }) : filtersOf(page);
  return (
    <BasicModal open title={title} showFooter={false} maskClosable onCancel={onClose}>
      {facts.length === 0 && (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('pages/adHocDashboard:noFilters')} />
      )}
      <Descriptions
        column={1}
        size="small"
        bordered
        items={facts.map(([label, children], key) => ({
          key,
          children,
          label: kind === 'info' ? t(`pages/adHocDashboard:infos.${label as Info}`) : label,
        }))}
      />
    </BasicModal>
  );
}

type Info = TextIn<'pages/adHocDashboard', 'infos'>;

function describe({ page, dataSets }: Facts): [Info, string][] {
  // The fields are taken from the widget that the page makes with these data sets, not from the
  // page's own config.
  const { binding } = widgetOfPage(page, dataSets);
  const names = (fields: readonly ShelfField[]) => fields.map(nameOf).join('、') || '—';
  const { chartType } = page.config;
  // Ids are compared as strings, so 7 and '7' are the same data set. One that isn't found shows a
  // dash, and a chart type without a palette entry shows its raw key.
  return [
    ['component', page.name],
    ['chartType', paletteEntry(chartType)?.text ?? chartType],
    ['dataSet', dataSets.find(({ id }) => String(id) === String(binding.dataSetId))?.name ?? '—'],
    ['dimensions', names(binding.dimensions)],
    ['measures', names(binding.measures)],
  ];
}

/**
 * A filter whose conditions come out as an empty text is dropped, so a field that restricts
 * nothing has no row.
 */
const filtersOf = ({ config }: ComponentPage): [string, string][] =>
  config.query.filters
    .map((field): [string, string] => [nameOf(field), describeConditions(field)])
    .filter(([, text]) => text);

interface HeightDialogProps {
  height: number;
  onClose(): void;
  onSave(height: number): void;
}

export function HeightDialog({ height, onClose, onSave }: HeightDialogProps) {
  const { t } = useTranslation('pages/analysisDocument');
  // Null while the input is empty, which is why save needs a fallback.
  const [typed, setTyped] = useState<number | null>(height);
  // An emptied input saves the height that the dialog was given. The value is clamped here as
  // well, since the Enter key and the OK button both end up in this function.
  const save = () => onSave(clampDocumentComponentHeight(typed ?? height));
  return (
    <BasicModal open title={t('size')} width={360} onCancel={onClose} onOk={save}>
      <NumberInput
        autoFocus
        aria-label={t('height')}
        prefix={t('height')}
        suffix="px"
        style={{ width: '100%' }}
        min={LOWEST}
        max={HIGHEST}
        value={typed}
        onChange={setTyped}
        onPressEnter={save}
      />
    </BasicModal>
  );
}

interface EnlargedProps {
  page: ComponentPage;
  context: DrawingContext;
}

/** A component alone, as large as the window. */
export const EnlargedDialog = ({ title, onClose, ...props }: EnlargedProps & { title: string; onClose(): void }) => (
  <BasicModal open title={title} width="calc(100vw - 48px)" showFooter={false} maskClosable onCancel={onClose}>
    <Enlarged {...props} />
  </BasicModal>
);

function Enlarged({ page, context }: EnlargedProps) {
  const place = useRef<HTMLDivElement>(null);
  // Runs again whenever page or context is another object, and then the chart is torn down and
  // built anew; callers should keep both the same between renders.
  useEffect(() => {
    // React renders no children into the place, so this element can be added and removed by hand
    // without disturbing it.
    const mount = h('div').attr('data-component-chart-mount', '').el;
    place.current!.append(mount);
    const drawing = new ComponentDrawing(place.current!, mount, () => page.id, context);
    drawing.draw();
    return () => {
      // The drawing is ended while its element is still in the page; only then is the element
      // taken out.
      drawing.destroy();
      mount.remove();
    };
  }, [page, context]);
  return (
    <div className="yqt-document-component yqt-document-enlarged">
      <div ref={place} data-component-preview="" />
    </div>
  );
}
