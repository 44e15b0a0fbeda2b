/*
 * Holds a chosen region as a list of codes with names, and translates between that list and a path
 * in a cascading menu. The constructor makes just the input; `initCascader` builds the region tree
 * and attaches the menu to that input. From then on a pick goes from the menu into `chosen` and
 * out as `config_update`, while `setValue` goes the other way without a report. A value set before
 * the menu exists is stored and shown once it is built.
 */
import regions from '../../static/jsonData/amapGaoDe.json';
import { h } from '../../widgets/base/h';
import { Cascader as PanelCascader } from '../../widgets/panel-cascader/Cascader';
import type { Node } from '../../widgets/panel-cascader/Node';
import { type ControlOptions, PropertyControl } from './PropertyControl';
import { buildRegionData, pathTo, type RegionOption, type RegionType } from './regions';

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
  private regions: readonly RegionOption[] = [];
  private chosen: readonly ChosenRegion[];
  /** The panel cascader reports every change, also ours. */
  private isSetting = false;

  constructor(override readonly option: RegionControlOptions) {
    super(option);
    this.chosen = option.default ?? [];
    this.input.attr('key_name', option.key);
    this.el = h('div', `ui input ${PREFIX}-element_input`).child(this.input).el;
  }

  /** Builds the menus. The control has to be in the page. */
  initCascader(): void {
    const { key, type = 'province' } = this.option;
    // Has to come before `path` is read below, since saved codes are looked up in this tree.
    this.regions = buildRegionData(regions, type);
    this.cascader = new PanelCascader({
      elem: this.input.el,
      options: this.regions,
      value: this.path,
      props: { strictMode: true },
      filterable: true,
    });
    this.cascader.changeEvent((_value, node) => {
      if (this.isSetting) return;
      const nodes = (node as Node | null)?.path ?? [];
      // The region's own name goes before the label shown, so a choice made in an English menu is
      // still saved as 浙江. A missing node gives an empty list.
      this.chosen = nodes.map(({ value, label, data }) => ({
        value: String(value),
        label: String(data.name ?? label),
      }));
      this.trigger('config_update', { key, value: this.chosen });
    });
  }

  getValue(): readonly ChosenRegion[] {
    return this.chosen;
  }

  setValue(regions: readonly ChosenRegion[] | undefined): void {
    this.chosen = regions ?? [];
    // The flag is up just for the length of this call, so it holds back what the menu reports
    // synchronously.
    this.isSetting = true;
    this.cascader?.setValue(this.path);
    this.isSetting = false;
  }

  destroy(): void {
    this.cascader?.destroy();
    this.el.remove();
  }

  private get path(): string[] {
    const saved = this.chosen.map(({ value }) => String(value ?? ''));
    // The last code decides: 330100 saved alone still leads to its province and city. An empty
    // list, or a last entry without a value, selects the entry for all regions.
    return saved.at(-1) ? pathTo(this.regions, saved) : [ALL_REGIONS];
  }
}
