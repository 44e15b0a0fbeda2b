import type { DataSource } from '../../../contracts/dashboard';
import type { DesignerOptions } from '../../../contracts/designer';
import type { ParamsConfig } from '../../../contracts/query';
import { recordsIn } from '../../../kernel/records';
import { lmSearchManage } from '../../../query/designer';
import { h } from '../../../widgets/base/h';
import type { PanelContext, SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';

type Manager = ReturnType<typeof lmSearchManage>;

/** Parameters stand as a list or as the text of one. What is neither has none. */
function paramsIn(params: unknown): unknown {
  if (typeof params !== 'string') return params;
  try {
    return JSON.parse(params);
  } catch {
    return [];
  }
}

/** Entries of a list as choices, which are known by their names. */
const choices = (list: unknown) =>
  recordsIn(list).map((entry) => ({ ...entry, name: String(entry.name), value: String(entry.name) }));

const withoutRepeats = <Entry extends { name: string }>(entries: readonly Entry[]): Entry[] => {
  const names = new Set<string>();
  return entries.filter(({ name }) => !names.has(name) && names.add(name));
};

/** What parameters can filter and stand for: the fields and parameters of all datasets, each name once. */
export function setParamsFields(sources: readonly DataSource[], manager: Manager): void {
  manager.setColumns(withoutRepeats(sources.flatMap(({ fields }) => choices(fields))));
  manager.setDatasetParams(withoutRepeats(sources.flatMap(({ params }) => choices(paramsIn(params)))));
}

/** The datasets that can give choices, with what reads one of them. */
export function setSheetList(
  sources: readonly DataSource[],
  manager: Manager,
  { biDataConfig }: Pick<DesignerOptions, 'biDataConfig'>,
): void {
  manager.setSheetList(
    sources.map(({ id, type, name, fields, params }) => ({
      id,
      datasheetType: type,
      name,
      value: name,
      columns: choices(fields),
      params: choices(paramsIn(params)),
    })),
  );
  manager.setSheetData(async (name: string) => {
    const id = sources.findLast((source) => source.name === name)?.id;
    if (id === undefined) return { columns: [], params: [] };
    const { columns, params } = await biDataConfig(id);
    return { columns: choices(columns.filter(({ valid }) => valid)), params: choices(paramsIn(params)) };
  });
}

/** The query panel of a dashboard: its look and its parameters. */
export class ParamsPanel extends PropertyControl<ParamsConfig> {
  readonly el = h('div', `${cssPrefix}-paramsPanel`).el;
  override readonly isWide = true;
  private readonly manager: Manager;

  constructor(item: SchemaItem, context: PanelContext) {
    const { key = '' } = item;
    super({ key, default: item.default as ParamsConfig });
    this.manager = lmSearchManage(this.el);
    this.manager.setData(item.default as ParamsConfig);
    this.manager.on('change', () => this.trigger('config_update', { key, value: this.getValue() }));
    // Datasets may have come since: whatever the author opens next shows them.
    const refresh = () => {
      setParamsFields(context.sources, this.manager);
      setSheetList(context.sources, this.manager, context.options);
    };
    refresh();
    for (const type of ['pointerdown', 'keydown']) this.el.addEventListener(type, refresh, { capture: true });
    this.manager.show();
  }

  getValue(): ParamsConfig {
    return this.manager.getData();
  }

  setValue(config: ParamsConfig | undefined): void {
    this.manager.setData(config);
  }

  destroy(): void {
    this.manager.destroy();
    this.el.remove();
  }
}
