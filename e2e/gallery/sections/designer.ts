/*
 * Shows the controls of the designer's property panels: first the samples made from panel schemas,
 * then the cascader in its modes, the region control and the editor of header groups. The language
 * of the chart library is set when the section is made, before any of its samples is built. Two
 * classes are called Cascader; the one from the designer panels is imported as RegionControl to
 * keep them apart.
 */
import { chartshow } from '../../../renderer/charts/core/base/chartshow';
import { Cascader as RegionControl } from '../../../renderer/dashboard/designer-panels/Cascader';
import type { PanelContext } from '../../../renderer/dashboard/designer-panels/contracts';
import { MulHades } from '../../../renderer/dashboard/designer-panels/headers/MulHades';
import { Cascader } from '../../../renderer/widgets/panel-cascader/Cascader';
import type { CascaderOptions } from '../../../renderer/widgets/panel-cascader/config';
import type { SectionFactory } from '../section';
import { controlSamples } from './designerControls';

export const designer: SectionFactory = (say) => {
  // say picks one of its two texts by the language of the gallery, so here it yields the matching
  // language code.
  chartshow.setLang(say('zh', 'en'));
  // A function rather than a constant, so that each cascader gets a tree of its own and none can
  // change the nodes of another.
  const options = () => [
    {
      value: 'sales',
      label: say('销售', 'Sales'),
      children: [
        { value: 'east', label: say('华东', 'East') },
        { value: 'north', label: say('华北', 'North') },
        { value: 'west', label: say('西南', 'West'), disabled: true },
      ],
    },
    { value: 'stock', label: say('库存', 'Stock'), children: [{ value: 'raw', label: say('原料', 'Raw material') }] },
    { value: 'staff', label: say('人事', 'Staff') },
  ];
  // The cascader gets its own element inside the holder. Options of the sample come last and can
  // replace the common ones.
  const cascader = (given: CascaderOptions) => (holder: HTMLElement) => {
    const elem = document.createElement('div');
    holder.append(elem);
    return new Cascader({ elem, options: options(), clearable: true, ...given });
  };
  const columns = [
    { uuid: 'day', name: say('日期', 'Date'), type: 1 },
    { uuid: 'city', name: say('城市', 'City'), type: 3 },
    { uuid: 'amount', name: say('销售额', 'Amount'), type: 2 },
    { uuid: 'cost', name: say('成本', 'Cost'), type: 2, show: false },
  ];
  // The values follow the mode: 'east' is a leaf, while 'sales' has children and relies on
  // checkStrictly. With multiple, the value is a list; the sample limited to two starts with two
  // chosen, so it is already full.
  return {
    id: 'designer',
    title: say('设计器属性控件', 'Controls of the designer'),
    samples: [
      ...controlSamples(say),
      { label: say('单选', 'One leaf'), build: cascader({ value: 'east', filterable: true }) },
      { label: say('任意级', 'Any level'), build: cascader({ props: { checkStrictly: true }, value: 'sales' }) },
      {
        label: say('多选', 'Several'),
        build: cascader({ props: { multiple: true }, value: ['east', 'raw', 'staff'], filterable: true }),
      },
      {
        label: say('最多两项', 'At most two'),
        build: cascader({ props: { multiple: true, expandTrigger: 'hover' }, maxSize: 2, value: ['east', 'staff'] }),
      },
      {
        label: say('地区', 'Region'),
        build: (holder) => {
          const control = new RegionControl({ key: 'region' });
          holder.append(control.el);
          // Called once the element of the control stands in the holder.
          control.initCascader();
          return control;
        },
      },
      {
        label: say('表头分组', 'Header groups'),
        build: (holder) => {
          const heads = [
            { name: say('金额', 'Money'), id: 'money', type: 1 as const, show: true },
            { name: say('销售额', 'Amount'), id: 'amount', pid: 'money', type: 2 as const, show: true },
          ];
          // Only fields is supplied and the cast hides the rest, so a control that reads anything
          // else from this context finds undefined.
          const context = { fields: () => ({ indexs: [], columns }) } as unknown as PanelContext;
          const control = new MulHades({ key: 'heads', default: heads }, context);
          holder.append(control.el);
          return control;
        },
      },
    ],
  };
};
