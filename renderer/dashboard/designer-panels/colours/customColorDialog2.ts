/*
 * Opens a dialog for colouring by value, with a strip on top that previews the result.
 * `initDataFormat` completes the setting, `itemsOf` turns it into schema items, and the form is
 * laid out on those same items. `valueOfItems` collects them again for each preview and on OK, so
 * the items are the state that both sides share. Confirming passes the result through
 * `chosenColours`; cancelling gives null.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import type { ColourScale, Extent, RangeColours } from '../../../charts/core/options/valueColours';
import { h } from '../../../widgets/base/h';
import { LmModal } from '../../../widgets/modal/LmModal';
import { sortOutData } from '../../records/schema/collect';
import type { PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../layOut';
import { cssPrefix, t } from '../toolkit';
import { stripContent } from './ColourMenu';
import { chosenColours, initDataFormat, stripOf } from './rangeColours';

const NAME = `${cssPrefix}-rangeColours`;

/** The settings of a scale: each of its ends may have a value of its own, and the middle may be left out. */
function itemsOf({ type, customColor, rationColor, colorScale }: ReturnType<typeof initDataFormat>, extent: Extent) {
  // Counts on three stops in the order low, middle, high, which `initDataFormat` provides.
  const [low, middle, high] = customColor.list;
  // The value of a kind is its text in the current language, so the saved `type` is such a text
  // too. The rows' `show` has to be made from the same keys to match it.
  const kind = (key: 'zidingyi' | 'dingliang') => ({ name: chartshow.t(key), value: chartshow.t(key), textKey: key });
  const isCustom = chartshow.t('zidingyi');
  const colour = (title: string, key: string, one: ColourScale['list'][0] | undefined): SchemaItem => ({
    title,
    key,
    widget: 'colorPicker',
    default: one?.color,
    show: isCustom,
  });
  // Makes a switch with the value nested under it. The keys, such as `lowUse` and `lowValue`, are
  // read back by name in `valueOfItems`, so both places have to change together.
  const own = (key: string, one: ColourScale['list'][0] | undefined, children: SchemaItem[] = []): SchemaItem => ({
    title: t(key === 'middle' ? 'zhongjianyanse' : 'zidingyizhi'),
    key: `${key}Use`,
    widget: 'switch',
    default: Boolean(one?.isUse),
    show: isCustom,
    children: [
      ...children,
      { title: t('zhi'), key: `${key}Value`, widget: 'input', type: 'number', default: one?.value, show: true },
    ],
  });
  const items: SchemaItem[] = [
    {
      title: t('yansefangshi'),
      key: 'type',
      widget: 'radio',
      default: type,
      option: [kind('zidingyi'), kind('dingliang')],
      children: [
        colour(t('zuixiaozhiyanse'), 'low', low),
        own('low', low),
        own('middle', middle, [{ ...colour(t('yanse'), 'middle', middle), show: true }]),
        colour(t('zuidazhiyanse'), 'high', high),
        own('high', high),
        {
          title: t('fenduanxianshi'),
          key: 'colorScale',
          widget: 'switch',
          default: colorScale,
          show: isCustom,
          children: [
            {
              title: t('duanshu'),
              key: 'scaleNum',
              widget: 'slider',
              min: 2,
              max: 12,
              default: customColor.scaleNum,
              show: true,
            },
          ],
        },
        {
          title: t('sejie'),
          key: 'steps',
          widget: 'colourSteps',
          default: rationColor?.list,
          extent,
          show: chartshow.t('dingliang'),
        },
      ],
    },
  ];
  return items;
}

/** The setting as the rows of the dialog say it. */
function valueOfItems(items: readonly SchemaItem[], before: RangeColours & { customColor: ColourScale }): RangeColours {
  // The items are wrapped in one group for `sortOutData`; taking the values of its result drops
  // the group's name and leaves a flat record by key.
  const set = Object.assign({}, ...Object.values(sortOutData([{ key: 'all', children: [...items] }]))) as Record<
    string,
    unknown
  >;
  // Starts from the earlier stop, so its label survives, and falls back to its colour and value
  // where the form gives none. A value of 0 is kept, since only null and undefined fall back.
  const list = before.customColor.list.map((one, place) => {
    const name = ['low', 'middle', 'high'][place]!;
    const value = set[`${name}Value`];
    return {
      ...one,
      color: String(set[name] ?? one.color),
      isUse: set[`${name}Use`] === true,
      value: (value ?? one.value) as number,
    };
  });
  // `colorGroup` has to be emptied: `stripOf` looks at it first, and a ready-made gradient would
  // hide each edit in the preview.
  return {
    ...before,
    colorGroup: [],
    type: String(set.type),
    colorScale: set.colorScale === true,
    customColor: { list, scaleNum: Number(set.scaleNum) || before.customColor.scaleNum },
    rationColor: { list: set.steps as ColourScale['list'] },
  };
}

/** Asks how marks get their colours by their values. Null means cancelled. */
export function customColorDialog2(
  value: RangeColours,
  extent: Extent,
  context: PanelContext,
): Promise<RangeColours | null> {
  const start = initDataFormat(value, extent);
  const items = itemsOf(start, extent);
  const strip = h('div', `${NAME}_strip`);
  // Computed afresh on each call. `start` is not changed and serves as the fallback throughout.
  const current = () => valueOfItems(items, start);
  const preview = () => strip.el.replaceChildren(...stripContent(stripOf(current(), extent)));
  const form = layOut(items, context, preview);
  // The form gets `preview` for later changes; this call fills the strip before the first one.
  preview();
  return new Promise((resolve) => {
    const modal = new LmModal({
      title: t('zidingyiyanse'),
      width: 460,
      content: h('div', NAME).children(strip, form.el).el,
      centered: true,
      maskClosable: false,
      // The rows are read here, while the form still exists; it is destroyed only after the modal
      // has closed.
      onOk: () => resolve(chosenColours(current(), extent)),
      onCancel: () => resolve(null),
      afterClose() {
        form.destroy();
        modal.destroy();
      },
      open: true,
    });
  });
}
