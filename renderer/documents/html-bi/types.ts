import type {
  DataBlock,
  FieldFormat,
  FieldType,
  Id,
  Json,
  VisualTheme,
  WidgetAppearance,
} from '../../contracts/widget';

/** The `setting` of a BI report of type 30, and the `document` of an agent's artifact. */
export interface HtmlBiReportDocument {
  version?: 1;
  /** Its scripts stand in `body_html`. */
  page: Json & { body_html: string; css?: string; visualTheme?: VisualTheme };
  components: Record<string, HtmlBiComponent>;
  interactions: Record<string, HtmlBiInteraction>;
}

/** A field of the component's source. */
export interface FieldRef {
  field: string;
  name?: string;
  uuid?: string;
  usage?: string;
  type?: FieldType;
  aggregate?: string | number;
  format?: FieldFormat;
}

export interface FilterBinding {
  kind: 'field' | 'parameter';
  name: string;
}

export interface HtmlBiComponent {
  kind: 'chart' | 'value' | 'filter';
  view: {
    /** "lmchart": a widget of dashboards; "echarts": an option of the chart library; "text": one figure; "native": a field of the page. */
    renderer: 'lmchart' | 'echarts' | 'text' | 'native';
    type: string;
    appearance?: WidgetAppearance & Json;
    option?: Json;
    props?: Json;
    displayMode?: string;
  };
  query: {
    source: string;
    dimensions: (string | FieldRef)[];
    measures: (string | FieldRef)[];
    filters: Json[];
    sort: Json[];
    limit?: number;
    runtime_filter_fields: unknown[];
    filter_binding?: FilterBinding;
  };
}

export interface HtmlBiInteraction {
  type: string;
  trigger: { component: string; event: 'change' | 'click'; field: string };
  targets: { component: string; field: string }[];
  empty_behavior?: 'show_all';
}

/** The rows of one component. */
export type RuntimeDataset = Pick<DataBlock, 'columns' | 'data' | 'masked_columns' | 'isCut'>;

/** What is shown: the server reads the document itself, so that nobody can ask for more than its author has. */
export interface RuntimeResource {
  type: 'report' | 'artifact';
  id: Id;
  content_hash?: string;
}

/** The parameters of each source. */
export type ParameterDefinitions = Record<
  string,
  { parameters: { name: string; default?: unknown; label?: string }[] }
>;

/**
 * What a page in its frame gets of the client's own files: outlines of maps, and further parts of our script. Many servers
 * take "..%2F" for a way up, which would lead to what the reader may see.
 */
export const isLent = (path: string): boolean =>
  /^\/(static|assets|@frame)\//.test(path) && !/%(2e|2f|5c|25)/i.test(path);

/** What the client tells the page in its frame. */
export type ToFrame =
  | {
      type: 'open';
      document: HtmlBiReportDocument;
      parameters: ParameterDefinitions;
      language: 'zh' | 'en';
      /** How far down its reader was. */
      top: number;
    }
  | { type: 'data'; component: string; dataset: RuntimeDataset }
  | { type: 'state'; component: string; state: 'loading' | 'error'; text: string }
  /** Whether what was picked there last is in force: a second click takes it back. */
  | { type: 'chosen'; component: string; isChosen: boolean }
  /** Null where there is no such file, nothing where it could not be had. */
  | { type: 'file'; path: string; content?: string | null }
  | { type: 'capture' }
  /** The pointer is no longer over the page. */
  | { type: 'left' }
  | { type: 'mark'; component?: string; isChosen: boolean };

/** What the page tells the client. Its author's scripts can say the same, so that nobody believes it. */
export type FromFrame =
  | { type: 'ready' }
  | { type: 'picked'; component: string; value: unknown }
  | { type: 'retry'; component: string }
  | { type: 'file'; path: string }
  | { type: 'captured'; picture?: ImageBitmap }
  | { type: 'scrolled'; top: number }
  /** The reader wants to go on outside of the page. */
  | { type: 'escaped' }
  | { type: 'save'; name: string; file: Blob }
  /** The reader has pressed a link that is no element of the page. */
  | { type: 'link'; address: string };
