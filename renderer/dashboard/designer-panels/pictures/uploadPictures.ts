/*
 * Edits the address of a picture as text, with an upload button where the options can store files;
 * the derived control adds a button that shows the picture and opens a panel of built-in ones. A
 * typed, uploaded or picked address goes through `report`, which sets the value and then triggers
 * config_update. `edits` is shared by these paths: it rises with each of them, and an upload whose
 * number is no longer the latest is dropped.
 */
import { cssUrl, resolveThemeAssetUri } from '../../../charts/core/theme/assets';
import type { DesignerOptions } from '../../../contracts/designer';
import { FOCUSABLE } from '../../../widgets/base/focusable';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { CARET_DOWN_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { Popup } from '../../../widgets/base/popup';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import type { SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { customMessage } from '../customMessage';
import { UPLOAD_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { folderFor, picturesIn } from './builtIn';

type Uploads = Pick<DesignerOptions, 'uploadImage'> | undefined;

/** The address of a picture, typed or of a file that is stored on the server. */
export class uploadPictures extends PropertyControl<string> {
  readonly el: HTMLElement;
  override readonly isWide: boolean = true;
  protected readonly input: LmInput;
  private readonly button?: LmButton;
  /** Counts what the author has done: a file that arrives later changes nothing. */
  private edits = 0;

  constructor(
    protected readonly item: SchemaItem,
    options: Uploads,
  ) {
    const { key = '', disabled } = item;
    super({ key, default: String(item.default ?? '') });
    this.el = h('div', `${cssPrefix}-uploadPictures`).el;
    this.input = new LmInput(this.el, {
      placeholder: t('tupiandizhi'),
      ...fieldOptions(item),
      allowClear: true,
      value: item.default as string,
      // Counts at each keystroke, though nothing is reported before onChange, so an upload that
      // ends in the middle of typing does not overwrite the text.
      onInput: () => this.edits++,
      // Half an address would be asked for.
      onChange: (address) => this.report(address.trim()),
    });
    // Without a way to store files, or when disabled, the control is a plain field and `button`
    // stays undefined.
    if (!options?.uploadImage || disabled) return;
    const file = h('input', `${cssPrefix}-uploadInput`).attr({ type: 'file', accept: '.svg,.jpg,.jpeg,.png' });
    file.el.hidden = true;
    // The file is taken out before the input is emptied, since emptying it clears the list of
    // files too.
    file.on('change', () => {
      const [chosen] = file.el.files ?? [];
      // The same file can be chosen again.
      file.el.value = '';
      if (chosen) void this.upload(chosen, options.uploadImage!);
    });
    this.el.append(file.el);
    this.button = new LmButton(this.el, {
      size: 'small',
      icon: icon(UPLOAD_SVG),
      classNames: { root: `${cssPrefix}-updataButton` },
      onClick: () => file.el.click(),
    });
    this.button.rootElement.title = t('shangchuan');
    this.button.rootElement.ariaLabel = t('shangchuan');
  }

  getValue(): string {
    return this.input.getValue();
  }

  /**
   * Also counts as an edit: a value set from outside outdates a running upload. It triggers no
   * event; only `report` does.
   */
  setValue(address: string | undefined): void {
    this.edits++;
    this.input.setValue(address);
  }

  destroy(): void {
    // Makes a running upload outdated, so that it neither reports nor shows a message after the
    // control is gone.
    this.edits++;
    this.input.destroy();
    this.button?.destroy();
    this.el.remove();
  }

  protected report(address: string): void {
    this.setValue(address);
    this.trigger('config_update', { key: this.option.key, value: address });
  }

  /** An uploaded picture shows itself where there is a place for it. */
  protected confirmUpload(): void {
    customMessage.show({ type: 'success', text: t('shangchuanchenggong') });
  }

  /**
   * Takes a number at the start and compares it at the end. With edits at 4 the upload gets 5; a
   * keystroke makes it 6, and the answer is then dropped without a message. A rejected promise
   * becomes an empty address, so both count as failure and leave the old value.
   */
  private async upload(file: File, send: (file: File) => Promise<string>): Promise<void> {
    const edit = ++this.edits;
    this.button?.setLoading(true);
    const address = await send(file).catch(() => '');
    if (edit === this.edits) {
      if (address) {
        // Has to come after the comparison, because reporting raises `edits` itself through
        // setValue.
        this.report(address);
        this.confirmUpload();
      } else customMessage.show({ type: 'error', text: t('shangchuanshibai') });
    }
    this.button?.setLoading(false);
  }
}

/** A picture of the client's own, or any other. */
export class builtInUploadPictures extends uploadPictures {
  private readonly prompt: ElementWrapper<HTMLButtonElement>;
  private popup?: Popup;

  constructor(item: SchemaItem, options: Uploads) {
    super(item, options);
    this.prompt = h('button', `${cssPrefix}-builtInPrompt`)
      .attr({
        type: 'button',
        title: t('neizhitupian'),
        'aria-label': t('neizhitupian'),
        'aria-haspopup': 'dialog',
        disabled: item.disabled ? '' : null,
      })
      .child(icon(CARET_DOWN_OUTLINED_SVG))
      .on('click', () => this.toggle());
    this.el.prepend(this.prompt.el);
    // The base constructor fills the field without calling setValue, so the first picture has to
    // be shown here, once the button exists.
    this.show(this.input.getValue());
  }

  /**
   * Reports from the base class arrive here too, which keeps the button's picture in step with
   * typed and uploaded addresses.
   */
  override setValue(address: string | undefined): void {
    super.setValue(address);
    this.show(address);
  }

  override destroy(): void {
    this.popup?.destroy();
    super.destroy();
  }

  protected override confirmUpload(): void {}

  private show(address = ''): void {
    const uri = resolveThemeAssetUri(address);
    // An empty background removes the picture of the address before.
    this.prompt.css('backgroundImage', uri ? cssUrl(uri) : '');
  }

  private toggle(): void {
    this.popup ??= this.createPanel();
    if (this.popup.isOpen) this.popup.close();
    else this.popup.open();
  }

  private createPanel(): Popup {
    // The item's keys decide the folder: a pkey of 'style' or 'base' leads to chartBackImgs.
    const folder = folderFor(this.item);
    const panel = h('div', `${cssPrefix}-backCenter ${cssPrefix}-backCenter_${folder}`);
    // Closing goes through the field `popup`, which toggle has set by the time anything can be
    // clicked. The focus returns to the button, so that keyboard users do not lose their place.
    const close = () => {
      this.popup?.close();
      this.prompt.el.focus();
    };
    for (const address of picturesIn(folder)) {
      // Cuts the label out of the address: /static/backImgs/dots.svg gives dots.
      const name = address.slice(address.lastIndexOf('/') + 1, -'.svg'.length);
      const picture = h('button', `${cssPrefix}-backImg`)
        .attr({ type: 'button', title: name, 'aria-label': name })
        .css('backgroundImage', cssUrl(address))
        .on('click', () => {
          close();
          this.report(address);
        });
      panel.child(picture);
    }
    const popup = new Popup({
      anchor: this.el,
      owner: this.el,
      element: panel.el,
      rules: { gap: 4, flip: 4, clamp: 4, shift: true },
      onDismiss: close,
    });
    // The panel is not open yet while it is being built. The microtask runs after toggle has gone
    // on to open it, when its first button can take the focus.
    queueMicrotask(() => panel.el.querySelector<HTMLElement>(FOCUSABLE)?.focus());
    return popup;
  }
}
