import isEqual from 'lodash/isEqual';
import type { Json } from '../../../contracts/widget';
import { isGiven, isMissing } from '../../../kernel/records';
import type { GuestAccess } from '../../../services/htmlBi';
import { failureStatus } from '../../../shell/core/failures';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { displayText } from '../../../widgets/base/texts';
import {
  type ComponentQuery,
  type InteractionFilter,
  isCanceled,
  queryHtmlBiComponent,
  queryHtmlBiComponents,
  queryHtmlBiRuntimeParameters,
} from '../queries/client';
import { getRuntimeError, type RuntimeError } from '../queries/errors';
import {
  buildRuntimeParameterValues,
  buildRuntimeSourceParams,
  getRuntimeFilterBinding,
  readParameterDefinitions,
  type SourceParams,
  setRuntimeSourceParameter,
} from '../queries/parameters';
import '../../texts';
import type {
  HtmlBiComponent,
  HtmlBiReportDocument,
  ParameterDefinitions,
  RuntimeDataset,
  RuntimeResource,
  ToFrame,
} from '../types';
import { buildActiveInteractionFilters, componentOf, getComponentInteractions } from './interactions';

export interface PageRuntimeOptions extends GuestAccess {
  document: HtmlBiReportDocument;
  resource: RuntimeResource;
  /** Values for parameters by their names, such as those of the page's address. */
  values?: Readonly<Record<string, unknown>>;
  onError?(error: RuntimeError & { componentId: string }): void;
  /** To the page in its frame. */
  send(message: ToFrame): void;
}

type Targets = ReadonlyMap<string, InteractionFilter[]>;
type AboutComponent = Extract<ToFrame, { type: 'data' | 'state' }>;

const PAGE_SIZE = 1000;

/** What people can pick in a page; its scripts could send anything. */
const isPickable = (value: unknown): boolean =>
  isMissing(value) ||
  ['string', 'number', 'boolean'].includes(typeof value) ||
  (Array.isArray(value) && value.every((entry) => !Array.isArray(entry) && isPickable(entry)));

const isParameterInput = ({ view }: HtmlBiComponent) => view.type === 'InputFilter';

/** A filter that names its field alone offers the values of that. */
const hasFields = (component: HtmlBiComponent) =>
  component.query.dimensions.length + component.query.measures.length > 0 ||
  getRuntimeFilterBinding(component)?.kind === 'field';

/**
 * The side of a live page that asks the server, outside its frame. It knows parameters, choices and rows, and hands the
 * page what the document says it shows. Of each component the newest question counts.
 */
export class PageRuntime {
  readonly #options: PageRuntimeOptions;
  #resource: RuntimeResource;
  readonly #ended = new AbortController();
  readonly #activeValues = new Map<string, unknown>();
  readonly #newest = new Map<string, number>();
  #sequence = 0;
  #definitions: ParameterDefinitions = {};
  #sourceParams: SourceParams = {};
  /** What each component was told last: the page may load again. */
  readonly #told = new Map<string, AboutComponent>();
  #isOpen = false;
  /** Until the parameters are known, nothing can be asked. */
  #prepared: Promise<void>;
  #lacksParameters = false;
  readonly #running = new Map<number, { controller: AbortController; ids: readonly string[] }>();
  readonly #stopListening: () => void;

  constructor(options: PageRuntimeOptions) {
    this.#options = options;
    this.#resource = options.resource;
    this.#stopListening = onBackOnline(() => this.#readLost());
    this.#prepared = this.#loadParameters();
  }

  async #loadParameters(): Promise<void> {
    const { shareToken, authorization, values = {}, onError } = this.#options;
    const { signal } = this.#ended;
    const { content_hash, ...resource } = this.#resource;
    try {
      const answer = await queryHtmlBiRuntimeParameters(
        { resource: this.#resource },
        { signal, shareToken, authorization },
      );
      this.#definitions = readParameterDefinitions(answer);
      this.#lacksParameters = false;
    } catch (error) {
      const isUnknown = [404, 405].includes(failureStatus(error) ?? 0); // the server has no parameters
      this.#lacksParameters = !isUnknown;
      if (!signal.aborted && !isCanceled(error) && !isUnknown)
        onError?.({ componentId: '', ...getRuntimeError(error) });
      if (content_hash && getRuntimeError(error).code === 'content_conflict') {
        // Whoever reads it again gets the new page. If there is none, the server knows this one by something else.
        this.#resource = resource;
        return this.#loadParameters();
      }
    }
    if (signal.aborted) return;
    const defaults = buildRuntimeParameterValues(this.#definitions);
    const given: Record<string, Json> = Object.fromEntries(
      Object.entries(this.#definitions).map(([source, { parameters }]) => {
        const own = parameters.filter(({ name }) => Object.hasOwn(values, name) && isGiven(values[name]));
        return [source, { ...defaults[source], ...Object.fromEntries(own.map(({ name }) => [name, values[name]])) }];
      }),
    );
    this.#sourceParams = buildRuntimeSourceParams(this.#definitions, given);
    this.queryAllComponents(this.#sourceParams);
  }

  /** The page can hear, for the first time or anew. Answers whether it is still wanted. */
  async open(language: 'zh' | 'en', top = 0): Promise<boolean> {
    await this.#prepared;
    if (this.#ended.signal.aborted) return false;
    const { document, send } = this.#options;
    this.#isOpen = true;
    send({ type: 'open', document, parameters: this.#definitions, language, top });
    for (const message of this.#told.values()) send(message);
    return true;
  }

  /** A value was picked in a component. */
  pick(id: string, value: unknown): void {
    const component = componentOf(this.#options.document, id);
    if (!component || !isPickable(value)) return;
    if (getRuntimeFilterBinding(component)?.kind === 'parameter') this.routeParameterInteraction(id, value);
    else this.routeInteraction(id, value);
  }

  routeInteraction(id: string, value: unknown): void {
    const interactions = getComponentInteractions(this.#options.document, id);
    if (interactions.length === 0) return;
    const known = this.#activeValues.get(id);
    // A second click on the same mark takes the choice back.
    const isTakenBack = interactions[0]!.trigger.event === 'click' && isEqual(known, value);
    if (isMissing(value) || isTakenBack) this.#activeValues.delete(id);
    else this.#activeValues.set(id, value);
    this.#options.send({ type: 'chosen', component: id, isChosen: this.#activeValues.has(id) });
    void this.#queryTargets(this.#activeFilters());
  }

  routeParameterInteraction(id: string, value: unknown): void {
    const component = componentOf(this.#options.document, id);
    const binding = component && getRuntimeFilterBinding(component);
    if (binding?.kind !== 'parameter' || !component?.query.source) return;
    this.#sourceParams = setRuntimeSourceParameter(this.#sourceParams, component.query.source, binding.name, value);
    this.queryAllComponents(this.#sourceParams);
  }

  /** Reads everything again. */
  refresh(): void {
    if (this.#lacksParameters) this.#prepared = this.#loadParameters();
    else void this.#prepared.then(() => this.queryAllComponents(this.#sourceParams));
  }

  retry(id: string): void {
    if (componentOf(this.#options.document, id)) this.#ask([id]);
  }

  /** What did not come while the server was lost. */
  #readLost(): void {
    if (this.#lacksParameters) this.refresh();
    else this.#ask([...this.#told.values()].flatMap((one) => (one.type === 'state' ? [one.component] : [])));
  }

  #ask(ids: readonly string[]): void {
    const filters = this.#activeFilters();
    void this.#queryTargets(new Map(ids.map((id) => [id, filters.get(id) ?? []])));
  }

  queryAllComponents(sourceParams: SourceParams): void {
    const filters = this.#activeFilters();
    const components = Object.entries(this.#options.document.components);
    for (const [id, component] of components) if (isParameterInput(component)) this.#showParameter(id, component);
    const others = components.filter(([, component]) => !isParameterInput(component));
    // Texts and pictures stand without rows, and others say what they lack.
    for (const [id, component] of others) if (!hasFields(component)) this.#show(id, { columns: [], data: [] });
    void this.#queryTargets(new Map(others.map(([id]) => [id, filters.get(id) ?? []])), sourceParams);
  }

  destroy(): void {
    this.#stopListening();
    this.#ended.abort();
  }

  #activeFilters(): Targets {
    return buildActiveInteractionFilters(this.#options.document, this.#activeValues);
  }

  #showParameter(component: string, { query }: HtmlBiComponent): void {
    const name = query.filter_binding?.name ?? '';
    const value = this.#sourceParams[query.source]?.find((one) => one.name === name)?.value;
    this.#tell({ type: 'data', component, dataset: { columns: [name], data: [[value ?? '']] } });
  }

  /** Loads components, all with one request. Where that fails, each is asked for alone and tells its own reason. */
  async #queryTargets(targets: Targets, sourceParams = this.#sourceParams): Promise<void> {
    const { document, shareToken, authorization } = this.#options;
    this.#sequence += 1;
    const number = this.#sequence;
    const queries = [...targets].flatMap(([id, filters]): ComponentQuery[] => {
      const component = componentOf(document, id);
      return component && hasFields(component)
        ? [{ component_id: id, filters, page: 1, page_size: component.query.limit || PAGE_SIZE }]
        : [];
    });
    if (queries.length === 0) return;
    for (const { component_id: component } of queries) {
      this.#newest.set(component, number);
      this.#tell({ type: 'state', component, state: 'loading', text: '' });
    }
    const signal = this.#begin(
      number,
      queries.map((query) => query.component_id),
    );
    const isNewest = ({ component_id: id }: ComponentQuery) => !signal.aborted && this.#newest.get(id) === number;
    const asked = { resource: this.#resource, source_params: sourceParams };
    const how = { signal, shareToken, authorization };
    const loadAlone = async (query: ComponentQuery, useCache: boolean) => {
      try {
        const dataset = await queryHtmlBiComponent({ ...asked, ...query }, { ...how, useCache });
        if (isNewest(query)) this.#show(query.component_id, dataset);
      } catch (error) {
        if (isNewest(query)) this.#fail(query.component_id, error);
      }
    };
    try {
      const { results } = await queryHtmlBiComponents({ ...asked, queries }, how);
      const answers = new Map(Object.entries(results ?? {}));
      for (const query of queries.filter(isNewest)) {
        const dataset = answers.get(query.component_id);
        if (dataset) this.#show(query.component_id, dataset);
        else void loadAlone(query, true);
      }
    } catch (error) {
      if (!isCanceled(error)) for (const query of queries.filter(isNewest)) void loadAlone(query, false);
    }
  }

  /** Calls off the questions to which nobody wants the answers any more. */
  #begin(number: number, ids: readonly string[]): AbortSignal {
    const controller = new AbortController();
    this.#running.set(number, { controller, ids });
    for (const [older, question] of this.#running) {
      if (question.ids.some((id) => this.#newest.get(id) === older)) continue;
      question.controller.abort();
      this.#running.delete(older);
    }
    return AbortSignal.any([controller.signal, this.#ended.signal]);
  }

  #show(component: string, { columns, data, masked_columns }: RuntimeDataset): void {
    // An author who asks for fewer wants the first ten, say, and tells so himself.
    const most = Math.max(componentOf(this.#options.document, component)?.query.limit || 0, PAGE_SIZE);
    const dataset = {
      columns: Array.isArray(columns) ? columns.map(String) : [],
      data: Array.isArray(data) ? data.filter(Array.isArray) : [],
      ...(masked_columns && { masked_columns }),
      ...(data?.length >= most && { isCut: true }),
    };
    this.#tell({ type: 'data', component, dataset });
  }

  #fail(componentId: string, error: unknown): void {
    if (isCanceled(error)) return;
    const reason = getRuntimeError(error);
    this.#options.onError?.({ componentId, ...reason });
    this.#tell({ type: 'state', component: componentId, state: 'error', text: displayText(reason.message) });
  }

  #tell(message: AboutComponent): void {
    // Whoever opens the page later needs the last rows, not that newer ones were on their way.
    if (message.type !== 'state' || message.state !== 'loading') this.#told.set(message.component, message);
    if (this.#isOpen) this.#options.send(message);
  }
}
