/*
 * Lets an author load a list of web services from a server, tick some of them and take them over
 * as datasets. The address, key and secret are read from the fields anew for each request, first
 * for the list and then, on confirming, for the columns of the ticked services. A failure of
 * either step is told in the status line. The outer class only passes calls on to the dialog that
 * it holds.
 */
import './picker.css';
import { EventRegistry } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import { LmButton } from '../../widgets/button/LmButton';
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmFormItem } from '../../widgets/form/LmFormItem';
import { LmInput } from '../../widgets/input/LmInput';
import { LmModal } from '../../widgets/modal/LmModal';
import { type ApiColumn, type ApiConfig, type PublicApi, readApiColumns, readPublicApis } from '../publicApi';
import { type TextKey, t } from '../texts';
import type { Entry } from './fields';

/** A web service as a dataset of a report. */
export interface ApiDataset extends PublicApi {
  columns: (Entry & ApiColumn)[];
  params: Entry[];
}

interface PickerOptions {
  apiConfig?: Partial<ApiConfig>;
  /** The names of those that are chosen at first. */
  select?: readonly string[];
}

const NO_CONFIG: ApiConfig = { url: '', key: '', secret: '' };
const name = 'lmparams-picker';

/** Where the services are, and with what they open. */
class ApiAccess {
  readonly el = h('div').el;
  readonly #fields: Record<keyof ApiConfig, LmInput>;

  constructor() {
    const field = (label: TextKey, type: string) => {
      const item = new LmFormItem(this.el, { label: t(label), labelWidth: 90 });
      const input = new LmInput(item.controlContainer, { type, style: { width: '100%' } });
      // Browsers tend to ignore `off` for passwords; `new-password` asks them not to fill in a
      // saved one.
      input.nativeElement.autocomplete = type === 'password' ? 'new-password' : 'off';
      return input;
    };
    this.#fields = { url: field('dizhi', 'text'), key: field('miyao', 'text'), secret: field('miwen', 'password') };
    this.el.append(h('p', `${name}_state`).innerText(t('miyaotishi')).el);
  }

  getFormFieldValue(): ApiConfig {
    const { url, key, secret } = this.#fields;
    return { url: url.getValue(), key: key.getValue(), secret: secret.getValue() };
  }

  setFormFieldValue(config: ApiConfig): void {
    for (const key of ['url', 'key', 'secret'] as const) this.#fields[key].setValue(config[key]);
  }
}

/** Chooses web services as datasets of a report. */
export class ApiDatasetDialog extends EventRegistry<{ submit: (chosen: { val: ApiDataset }[]) => unknown }> {
  readonly authDialogEl = new ApiAccess();
  /**
   * What the last loading returned. Submitting picks from this list, so nothing can be submitted
   * before a list was loaded.
   */
  #apis: readonly PublicApi[] = [];
  #select: readonly string[] = [];
  readonly #list: LmCheckboxGroup<string>;
  readonly #state = h('div', `${name}_state`).attr('role', 'status');
  readonly #load: LmButton;
  readonly #modal: LmModal;

  constructor(
    options: PickerOptions,
    private readonly serverAddress: (address: string) => string,
  ) {
    super();
    const content = h('div', `${name}-apis`).child(this.authDialogEl.el);
    this.#load = new LmButton(content.el, { children: t('jiazailiebiao'), onClick: () => this.#read() });
    content.child(this.#state);
    this.#list = new LmCheckboxGroup<string>(content.el, { label: t('jiekou'), className: `${name}_found` });
    this.#modal = new LmModal({
      title: t('tianjiajiekou'),
      content: content.el,
      width: 450,
      centered: true,
      okText: t('queding2'),
      cancelText: t('quxiao2'),
      onOk: () => this.#submit(),
    });
    // Comes last, because it fills the fields and the list that are built above.
    this.update(options);
  }

  show(): void {
    this.#modal.open();
  }

  hide(): void {
    this.#modal.close();
  }

  update({ apiConfig, select }: PickerOptions): void {
    // Parts that are left out become empty rather than keeping their text: `{ key: 'demo' }`
    // clears the address and the secret.
    if (apiConfig) this.authDialogEl.setFormFieldValue({ ...NO_CONFIG, ...apiConfig });
    if (select) this.#select = select;
    // Runs even if only `apiConfig` is given, and puts the names last passed as `select` in place
    // of what the reader has ticked since.
    this.#list.setValue([...this.#select]);
  }

  destroy(): void {
    this.#list.destroy();
    this.#load.destroy();
    this.#modal.destroy();
  }

  async #read(): Promise<void> {
    this.#load.setLoading(true);
    // Removes the message of an earlier attempt, so that a success doesn't stand beside an old
    // error.
    this.#state.innerText('');
    try {
      this.#apis = await readPublicApis(this.authDialogEl.getFormFieldValue(), this.serverAddress);
      if (this.#apis.length === 0) this.#state.innerText(t('meiyoujiekou'));
    } catch (error) {
      // After a failure the old services go too, since they may belong to another address or key.
      this.#apis = [];
      this.#fail(error);
    }
    // Reached after success and failure alike. The name serves as the value, so services of the
    // same name are ticked and submitted together.
    this.#list.setOptions(this.#apis.map((api) => ({ value: api.name, label: api.name })));
    this.#load.setLoading(false);
  }

  /** Whatever the page says of a failed request, the secret isn't in it. */
  #fail(error: unknown): void {
    // Something thrown that isn't an `Error` is told without a reason.
    this.#state.innerText(t('jiekoushibai', { reason: error instanceof Error ? error.message : '' }));
  }

  async #submit(): Promise<void> {
    const names = new Set(this.#list.getValue());
    // Read once before the requests, so that all columns are asked for with the same access, even
    // if somebody types meanwhile.
    const config = this.authDialogEl.getFormFieldValue();
    try {
      // All or nothing: if the columns of one service can't be read, `submit` isn't triggered for
      // the others either. The results keep the order of the list, whichever request ends first.
      const chosen = await Promise.all(
        this.#apis
          .filter((api) => names.has(api.name))
          .map(async (api) => {
            const columns = await readApiColumns(api, config, this.serverAddress);
            return {
              val: { ...api, columns: columns.map((column) => ({ ...column, value: column.name })), params: [] },
            };
          }),
      );
      this.trigger('submit', chosen);
    } catch (error) {
      this.#fail(error);
      throw error; // keeps the dialog open
    }
  }
}

/** The dialog as designers know it. */
export class AddApiDataSet {
  readonly dialogEl: ApiDatasetDialog;

  /**
   * Without a second argument, addresses are used as they are; a caller can pass a function that
   * leads them through a proxy.
   */
  constructor(options: PickerOptions = {}, serverAddress = (address: string) => address) {
    this.dialogEl = new ApiDatasetDialog(options, serverAddress);
  }

  /**
   * Returns this object and not the inner dialog, so that calls can be chained on it.
   */
  on(...event: Parameters<ApiDatasetDialog['on']>): this {
    this.dialogEl.on(...event);
    return this;
  }

  show(): void {
    this.dialogEl.show();
  }

  hide(): void {
    this.dialogEl.hide();
  }

  update(options: PickerOptions): void {
    this.dialogEl.update(options);
  }
}
