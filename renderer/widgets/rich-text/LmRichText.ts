import './texts';
import './rich-text.css';
import { cleanPlainMarkup } from '../../kernel/html/plainMarkup';
import { h } from '../base/h';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { displayText } from '../base/texts';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { LmMessage } from '../message/LmMessage';
import { cutText } from './cutText';
import { type RichTextButton, Toolbar } from './Toolbar';

export type { RichTextButton } from './Toolbar';

export interface RichTextOptions extends ValueOptions {
  value?: string;
  placeholder?: string;
  /** What may stand in the text, whether it is opened, pasted or dropped. Usually all that a page can hold. */
  clean?: typeof cleanPlainMarkup;
  /** More letters than these are cut off. */
  maxLength?: number;
  /** In their order; all of them without a list. An empty one leaves the toolbar to whoever asks. */
  buttons?: readonly RichTextButton[];
  /** Stores a picture and gives its address. Without it pictures have an address already. */
  uploadImage?: (file: File) => Promise<string>;
  style?: StyleRecord;
  /** The new markup after each change by the user. */
  onChange?: ((markup: string) => void) | null;
}

const PICTURE = /^image\//;
const LISTS = ['insertUnorderedList', 'insertOrderedList'];
const LISTS_IN_LINES = 'p > ul, p > ol';
const PIECES = '[contenteditable="false"]';

/** A text with looks, lists, tables and pictures, as the page shows them. Its value is markup. */
export class LmRichText extends ValueWidget<string, RichTextOptions> {
  private readonly page = h('div', this._cls('-rich-text-page')).el;
  private readonly toolbar: Toolbar;
  /** Where the user was, for what comes from the toolbar and its popups. */
  private place: Range | null = null;

  constructor(container: Node, options?: RichTextOptions) {
    super({ clean: cleanPlainMarkup }, options);
    const { disabled, placeholder, style, value, buttons, uploadImage } = this.options;
    this._root = this._element('div', '-rich-text');
    applyElementStyles(this._root, style);
    this.page.role = 'textbox';
    this.page.ariaMultiLine = 'true';
    if (placeholder) this.page.dataset.placeholder = placeholder;
    this.toolbar = new Toolbar({
      prefix: this._cls('-rich-text'),
      buttons,
      uploadImage: uploadImage && ((file) => this.upload(file)),
      run: (command, argument) => this.run(command, argument),
    });
    if (buttons?.length !== 0) this._root.append(this.toolbar.el);
    this._root.append(this.page);
    container.appendChild(this._root);
    this._setFields(container, this.page);
    this.setValue(value);
    this.setDisabled(Boolean(disabled));
    this.bindEvents();
  }

  getValue(): string {
    // The browser leaves a line break where all text is gone.
    if (this.isEmpty) return '';
    if (!this.page.querySelector(LISTS_IN_LINES)) return this.page.innerHTML;
    // It makes lists within paragraphs, which whoever reads the markup would take apart.
    const copy = this.page.cloneNode(true) as HTMLElement;
    for (const list of copy.querySelectorAll(LISTS_IN_LINES)) {
      const line = list.parentElement;
      if (line?.localName === 'p') line.replaceWith(...line.childNodes);
    }
    return copy.innerHTML;
  }

  setValue(markup: string | null | undefined): void {
    if (markup === this.getValue()) return;
    this.place = null;
    h(this.page).html(this.options.clean!(markup ?? ''));
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this.page.contentEditable = String(!disabled);
    this.page.ariaDisabled = String(disabled);
    this.toolbar.setDisabled(disabled);
  }

  /** Whether the user has marked a part of the text, also while another field has the focus. */
  get isMarked(): boolean {
    return this.place !== null && !this.place.collapsed;
  }

  /** Puts plain text where the user was last, or at the end. */
  insert(text: string): void {
    this.run('insertText', text);
  }

  override destroy(): void {
    this.toolbar.destroy();
    super.destroy();
  }

  private get isEmpty(): boolean {
    return this.page.textContent === '' && !this.page.querySelector('img, table, hr, li');
  }

  private bindEvents(): void {
    this.listen(this.page, 'input', (event) => this.changed((event as InputEvent).isComposing));
    this.listen(this.page, 'compositionend', () => this.changed(false));
    this.listen(this.page, 'beforeinput', (event) => this.takeForeign(event));
    this.listen(document, 'selectionchange', () => {
      const selection = document.getSelection();
      if (!selection?.rangeCount || !this.page.contains(selection.anchorNode)) return;
      this.place = selection.getRangeAt(0).cloneRange();
      this.toolbar.update();
    });
  }

  /** Puts a piece that can't be edited where the user was last, and the cursor behind it. */
  insertPiece(piece: HTMLElement): void {
    if (this.options.disabled) return;
    this.focus();
    piece.contentEditable = 'false';
    const range = document.getSelection()!.getRangeAt(0);
    range.deleteContents();
    range.insertNode(piece);
    range.collapse(false);
    this.changed(false);
  }

  private changed(isComposing: boolean): void {
    const { maxLength = Infinity, onChange } = this.options;
    // A word that an input method still works on stays whole.
    if (!isComposing && this.page.textContent.length > maxLength) {
      const [, end] = this.ends;
      cutText(this.page, maxLength);
      document.getSelection()!.collapse(...this.behind(end));
    }
    onChange?.(this.getValue());
  }

  /** Runs one of the browser's own commands, which can be taken back with its own keys. */
  run(command: string, argument?: string): void {
    if (this.options.disabled) return;
    this.focus();
    document.execCommand('styleWithCSS', false, 'true');
    document.execCommand('defaultParagraphSeparator', false, 'p');
    const before = this.ends;
    // The browser gives no look to pieces that can't be edited, and the marked text would get it only around them.
    const pieces = command === 'insertText' ? [] : [...this.page.querySelectorAll<HTMLElement>(PIECES)];
    for (const piece of pieces) piece.contentEditable = 'inherit';
    document.execCommand(command, false, argument);
    for (const piece of pieces) piece.contentEditable = 'false';
    // Lists leave the caret before the line that they are made of.
    if (LISTS.includes(command) && this.ends.some((letters, end) => letters !== before[end])) {
      document.getSelection()!.setBaseAndExtent(...this.behind(before[0]), ...this.behind(before[1]));
    }
    this.toolbar.update();
  }

  /** Where the selection begins and ends, in letters. */
  private get ends(): readonly [number, number] {
    const { anchorNode, anchorOffset, focusNode, focusOffset } = document.getSelection()!;
    return [this.lettersBefore(anchorNode!, anchorOffset), this.lettersBefore(focusNode!, focusOffset)];
  }

  private lettersBefore(node: Node, offset: number): number {
    const range = document.createRange();
    range.setStart(this.page, 0);
    range.setEnd(node, offset);
    return range.toString().length;
  }

  /** The place behind so many letters. */
  private behind(letters: number): [node: Node, offset: number] {
    const walker = document.createTreeWalker(this.page, NodeFilter.SHOW_TEXT);
    let left = letters;
    while (walker.nextNode()) {
      const { length } = walker.currentNode as Text;
      if (left <= length) return [walker.currentNode, left];
      left -= length;
    }
    return [this.page, this.page.childNodes.length];
  }

  /** Puts the cursor where the user was last, or behind the text. */
  focus(): void {
    const wasThere = document.activeElement === this.page && this.page.contains(document.getSelection()!.anchorNode);
    this.page.focus({ preventScroll: true });
    if (!wasThere) this.goBack();
  }

  /** To where the user was last, or to the end. */
  private goBack(): void {
    const selection = document.getSelection()!;
    if (this.place) {
      selection.removeAllRanges();
      selection.addRange(this.place);
    } else {
      // Behind the last line a new one would begin.
      selection.selectAllChildren(this.page.querySelector(':scope > p:last-child') ?? this.page);
      selection.collapseToEnd();
    }
  }

  /** What is pasted or dropped may come from anywhere. */
  private takeForeign(event: InputEvent): void {
    const { inputType, dataTransfer } = event;
    if (!dataTransfer || !['insertFromPaste', 'insertFromDrop'].includes(inputType)) return;
    const markup = dataTransfer.getData('text/html');
    const pictures = [...dataTransfer.files].filter(({ type }) => PICTURE.test(type));
    if (!markup && pictures.length === 0) return;
    event.preventDefault();
    const [target] = event.getTargetRanges();
    if (target) {
      this.place = document.createRange();
      this.place.setStart(target.startContainer, target.startOffset);
      this.place.setEnd(target.endContainer, target.endOffset);
      this.goBack();
    }
    // A copied table brings a picture of itself along.
    if (markup) this.run('insertHTML', this.options.clean!(markup));
    else if (this.options.uploadImage) for (const picture of pictures) void this.upload(picture);
  }

  private async upload(file: File): Promise<void> {
    const address = await this.options.uploadImage!(file).catch(() => '');
    if (this._destroyed) return;
    if (address) this.run('insertImage', address);
    else LmMessage.error(displayText('上传失败'));
  }
}
