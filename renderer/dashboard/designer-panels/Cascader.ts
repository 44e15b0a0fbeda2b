import regions from '../../static/jsonData/amapGaoDe.json';
import { h } from '../../widgets/base/h';
import { Cascader as PanelCascader } from '../../widgets/panel-cascader/Cascader';
import type { Node } from '../../widgets/panel-cascader/Node';
import { type ControlOptions, PropertyControl } from './PropertyControl';
import { buildRegionData, type RegionType } from './regions';

export interface ChosenRegion {
  value: string;
  label?: string;
}

interface RegionControlOptions extends ControlOptions<readonly ChosenRegion[]> {
  type?: RegionType;
}

const PREFIX = 'lmchart';
const ALL_REGIONS = 'custom0';

/** Chooses an administrative region. It is reported with the regions that it lies in, the largest first. */
export class Cascader extends PropertyControl<readonly ChosenRegion[]> {
  readonly el: HTMLElement;
  private readonly input = h('input', `${PREFIX}-element_input_i`);
  private cascader: PanelCascader | null = null;

  constructor(override readonly option: RegionControlOptions) {
    super(option);
    this.input.attr('key_name', option.key);
    this.el = h('div', `ui input ${PREFIX}-element_input`).child(this.input).el;
  }

  /** Builds the menus. The control has to be in the page. */
  initCascader(): void {
    const { key, type = 'province', default: chosen = [] } = this.option;
    const path = chosen.map(({ value }) => value);
    this.cascader = new PanelCascader({
      elem: this.input.el,
      options: buildRegionData(regions, type),
      // "All cities" is there in every province: only the whole path tells which one is meant.
      value: path.at(-1) ? path : [ALL_REGIONS],
      props: { strictMode: true },
      filterable: true,
    });
    this.cascader.changeEvent((_value, node) => {
      const nodes = (node as Node | null)?.path ?? [];
      const value = nodes.map((each) => ({ value: String(each.value), label: each.label }));
      this.trigger('config_update', { key, value });
    });
  }

  destroy(): void {
    this.cascader?.destroy();
    this.el.remove();
  }
}
