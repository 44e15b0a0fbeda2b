import { LMChart } from '../../../charts/core/LMChart';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { ConditionGroup } from '../../../contracts/condition';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { type AdaptedTableConfig, adaptCurrentTableConfig } from '../config/adapt';
import type { TableDiagnostic } from '../config/diagnostics';
import type { SortEntry } from '../draw/header';
import { QuadrantDomRenderer } from '../draw/QuadrantDomRenderer';
import type { TableModel, TableRow, TableType } from '../model/contracts';
import { resolveTableAppearanceTokens, resolveTableTheme, type TableTokens } from '../theme/tokens';
import { arrangeRows, pageOf } from '../view/page';
import { isFitted, resolveColumnWidths } from '../view/widths';

const recordOf = (value: unknown): PlainRecord => (isRecord(value) ? value : {});

export abstract class TableV2Host extends LMChart {
  tableSourceModel: TableModel | null = null;
  tableModel: TableModel | null = null;
  tableDiagnostics: readonly TableDiagnostic[] = [];
  tableViewState: { page: number; sort: readonly SortEntry[] } = { page: 1, sort: [] };
  readonly filters = new Map<string, ConditionGroup[]>();
  declare table: QuadrantDomRenderer | null;
  #config: AdaptedTableConfig | null = null;
  #arranged: readonly TableRow[] = [];

  protected abstract buildModel(chartConfig: PlainRecord): TableModel;

  protected override get lacksRows(): boolean {
    return false;
  }

  _transOption(): void {
    const { chartConfig, dimensions, measures } = this;
    this.#config = adaptCurrentTableConfig({
      option: { chartConfig, dimensions, measures },
      schema: this.getJsonConfig(),
      type: this.definitions.type as TableType,
    });
    this.tableDiagnostics = this.#config.diagnostics;
  }

  _transData(): void {
    this.tableSourceModel = this.buildModel(this.#config!.chartConfig);
  }

  override runtimeInit(): void {
    if (this._destroyed) return;
    if (!this.table) this.createTableLayout();
    super.runtimeInit();
  }

  createTableLayout(): void {
    const root = h('div', 'lm-table-v2__root');
    this.controlEl.el.replaceChildren();
    this.controlEl.addClass('lm-table-v2-host').child(h('div', 'lm-table-v2__viewport').child(root));
    this.controlEl.el.style.setProperty('display', 'flex', 'important');
    this.table = new QuadrantDomRenderer(root.el);
    this.table.on('resize', () => this.draw());
  }

  render(): void {
    this.#arranged = arrangeRows(this.tableSourceModel!, { sort: this.tableViewState.sort, filters: this.filters });
    this.draw();
  }

  protected get tokens(): TableTokens {
    const { themeRuntime, appearance, definitions } = this;
    const { table } = themeRuntime?.resolveWidgetAppearance(appearance) ?? {};
    return resolveTableTheme({
      chartConfig: this.#config!.chartConfig,
      tableType: definitions.type,
      themeProfile: this.#config!.theme.profile,
      appearanceTokens: resolveTableAppearanceTokens(table),
      pageTokens: themeManager.tokens,
    });
  }

  protected draw(): void {
    const { tableSourceModel, table } = this;
    if (!tableSourceModel || !table) return;
    const basic = recordOf(this.#config!.chartConfig.basic);
    this.tableModel = pageOf(tableSourceModel, this.#arranged, { page: this.tableViewState.page });
    table.update({
      model: this.tableModel,
      tokens: this.tokens,
      columnWidths: resolveColumnWidths({
        basic,
        columns: this.tableModel.columns,
        viewportWidth: table.size.width,
      }),
      columnWidthMode: isFitted(basic) ? 2 : 1,
      rowHeights: 25,
      headerHeight: 25,
      headerActions: { sort: true, filter: true, sortState: [], isFiltered: () => false, isFilterable: () => true },
    });
  }
}
