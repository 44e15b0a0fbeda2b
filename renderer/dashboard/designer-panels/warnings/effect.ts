import { areaMap } from '../../../charts/types/areaMap';
import { gisMap } from '../../../charts/types/gisMap';
import { routeMap } from '../../../charts/types/routeMap';
import { recordOf } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { _buildNested } from '../../records/schema/collect';
import { isTable } from '../../table';
import { DemoChart, getBreathOption, getColorOption } from '../colours/DemoChart';
import type { PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../layOut';
import { openDialog } from '../openDialog';
import { cssPrefix, t } from '../toolkit';
import { type Effect, readTableWarn, tableWarnForm } from './tableWarn';

export const FIRST_COLOUR = '#4e89fb';

const LABEL = 1;
const COLOUR = 2;
const FLASHING = 3;

const MAPS = [areaMap, gisMap, routeMap].flatMap(({ entries }) => entries.map(({ type }) => type));
const TEXTS = ['textValData', 'IndicatorCard', 'textProgressBar', 'Richtext'];

const showsTexts = (type = ''): boolean => isTable(type) || TEXTS.includes(type);

const colour = ({ color = FIRST_COLOUR }: Effect): SchemaItem => ({
  title: t('tuxingyanse'),
  key: 'color',
  widget: 'colorPicker',
  default: color,
});

/** Charts write a text at their marks or colour them. The flashing ones of older records can still be seen here. */
const ofCharts = (effect: Effect): SchemaItem => {
  const type = Number(effect.type) || COLOUR;
  const frequency = (effect as { frequency?: number }).frequency ?? 2;
  return {
    title: t('yujingleixing'),
    key: 'type',
    widget: 'select',
    default: type,
    option: [
      { name: t('biaozhu'), value: LABEL },
      { name: t('yanse'), value: COLOUR },
      ...(type === FLASHING ? [{ name: t('shanshuopinlv'), value: FLASHING }] : []),
    ],
    children: [
      { title: t('biaozhuneirong'), key: 'label', widget: 'fieldMarkup', default: effect.label, show: LABEL },
      { ...colour(effect), show: COLOUR },
      ...(type === FLASHING
        ? [
            {
              title: t('shanshuopinlv'),
              tip: t('danweisbukeyixiaoyu2s'),
              key: 'frequency',
              widget: 'input',
              type: 'number',
              min: 2,
              default: frequency,
              show: FLASHING,
            },
          ]
        : []),
    ],
  };
};

/** Asks what a rule does to the marks, cells or texts that meet it. Null means cancelled. */
export function editEffect(
  effect: Effect,
  context: PanelContext,
  changed: (effect: Effect) => void,
): Promise<Effect | null> {
  const type = context.chart?.type;
  const isOfTexts = showsTexts(type);
  const isOfMap = MAPS.includes(type ?? '');
  const items = isOfTexts ? tableWarnForm(effect) : [isOfMap ? colour(effect) : ofCharts(effect)];
  const read = (): Effect => {
    const values = _buildNested(items);
    if (isOfTexts) return { ...effect, tableWarn: { ...effect.tableWarn, ...readTableWarn(values) } };
    return { ...effect, ...values, ...(isOfMap && { type: COLOUR }) };
  };

  const NAME = `${cssPrefix}-effect`;
  const place = h('div', `${NAME}_drawing`);
  const preview = h('div', `${NAME}_preview`).children(h('span').innerText(t('xiaoguoyulan')), place);
  let demo: DemoChart | undefined;
  const showDemo = () => {
    const { type: kind, color } = recordOf(read());
    preview.el.hidden = isOfTexts || isOfMap || kind === LABEL;
    if (preview.el.hidden) return;
    // Drawings need a place in the page.
    demo ??= new DemoChart(place.el);
    demo.setOption(kind === FLASHING ? getBreathOption() : getColorOption(String(color)));
  };
  const form = layOut(items, context, () => {
    changed(read());
    showDemo();
  });
  const answer = openDialog({
    title: t('bianjixiaoguo'),
    width: isOfTexts ? 640 : 460,
    content: h('div', `${NAME}${isOfTexts ? ` ${NAME}_settings` : ''}`).children(form.el, preview).el,
    isBeside: true,
    read,
    end() {
      form.destroy();
      demo?.destroy();
    },
  });
  showDemo();
  return answer;
}
