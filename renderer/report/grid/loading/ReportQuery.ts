import type { ParamsConfig, QueryOption, QueryParam, QueryParamValue, QueryPlan } from '../../../contracts/query';
import type { Id } from '../../../contracts/widget';
import {
  getParamsConfig,
  lmSearchPanel,
  moblieToolbarPanelParams,
  type OptionLoader,
  pagePanelParams,
  type SheetResult,
} from '../../../query';
import type { PanelSettings } from '../panelSettings';
import { isPreset } from './datasets';

interface QueryHost {
  /** Rows for lists that depend on other choices. */
  load: OptionLoader;
  submit(values: QueryParamValue[]): unknown;
  planChanged(plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: Id) => void): void;
  /** A panel on the page takes more or less room. */
  resized(): void;
  refresh(): void;
  turnPage(step: 1 | -1): void;
}

type Config = Partial<ParamsConfig>;

/** Lets the readers of a report ask for data of their own: beside the sheet, in a dialog, or as on phones. */
export class ReportQuery {
  /** Above the sheet or on its left. */
  readonly panelParams?: pagePanelParams;
  readonly mobileToolbar?: moblieToolbarPanelParams;
  readonly dialog?: lmSearchPanel;
  /** All parameters of the report: a batch may go through their values without a panel. */
  readonly definitions: readonly QueryParam[];
  /** Those whose values count: without a panel, what the report's author or the address has set. */
  readonly filters: readonly QueryParam[];

  /** `address`: what the page's address says of parameters, by their names. */
  constructor(
    config: Config | undefined,
    readonly settings: PanelSettings,
    address: Readonly<Record<string, unknown>>,
    host: QueryHost,
  ) {
    const isAsked = ({ name }: QueryParam) => Object.hasOwn(address, name);
    this.definitions = getParamsConfig({ paramsConfig: config }).map((definition) =>
      isAsked(definition) ? { ...definition, urlQueryValue: address[definition.name] } : definition,
    );
    this.filters = this.definitions.filter(
      (definition) => settings.isOpen || isAsked(definition) || isPreset(definition),
    );
    const record = { ...config, paramsManagement: { paramsConfig: [...this.definitions] } } as Config;
    switch (String(settings.queryStyle)) {
      case '1':
        this.panelParams = new pagePanelParams(() => record);
        this.panelParams.getBiData = host.load;
        this.panelParams.on('submit', host.submit);
        this.panelParams.on('resize', host.resized);
        this.panelParams.show();
        if (!settings.isOpen) this.panelParams.hide();
        break;
      case '3':
        this.mobileToolbar = new moblieToolbarPanelParams(() => record, true);
        this.mobileToolbar.biDataConfig = host.load;
        this.mobileToolbar.panelParamsSubmit = host.submit;
        this.mobileToolbar.refreshEvent = host.refresh;
        this.mobileToolbar.jumpLastPaging = () => host.turnPage(-1);
        this.mobileToolbar.jumpNextPaging = () => host.turnPage(1);
        this.mobileToolbar.show();
        break;
      default:
        this.dialog = new lmSearchPanel(this.definitions);
        this.dialog.getBiData = host.load;
        this.dialog.on('submit', host.submit).on('query-plan', host.planChanged);
    }
  }

  private get face() {
    return this.panelParams ?? this.mobileToolbar ?? this.dialog!;
  }

  /** The element of a panel on the page. */
  get el(): HTMLElement | undefined {
    return this.panelParams?.el ?? this.mobileToolbar?.el;
  }

  /** What is chosen now. Without a panel nobody can have chosen nothing. */
  get values(): QueryParamValue[] {
    const ids = new Set(this.filters.map(({ id }) => String(id)));
    const { isOpen } = this.settings;
    return this.face.getData().filter(({ id, value }) => ids.has(String(id)) && (isOpen || value !== null));
  }

  getCurrentParamOptions(id: Id): readonly QueryOption[] {
    const { face } = this;
    return face instanceof lmSearchPanel ? face.getCurrentOptions(id) : face.getCurrentParamOptions(id);
  }

  /** Takes the rows of datasets from which parameters have their choices. */
  setSheetData(results: readonly SheetResult[]): void {
    this.face.setSheetData(results);
  }

  destroy(): void {
    this.face.destroy();
  }
}
