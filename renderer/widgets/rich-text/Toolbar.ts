/*
 * Builds a row of controls and turns each use of them into a call of `options.run` with a browser
 * command name; the text itself is never touched here. The constructor passes every requested name
 * to `add`, which picks the builder for it. `update` goes the other way and reads the looks of the
 * current selection from the document into the controls. Nothing here listens for a new selection,
 * so the owner has to call `update`. What must be destroyed or disabled besides the plain command
 * buttons is gathered in `parts`.
 */
import { type ElementWrapper, h } from '../base/h';
import { icon, REDO_SVG, UNDO_SVG } from '../base/icons';
import { Popup } from '../base/popup';
import { displayText } from '../base/texts';
import { LmButton } from '../button/LmButton';
import { LmColorPicker } from '../colour-picker/LmColorPicker';
import { LmInput } from '../input/LmInput';
import { LmSelect } from '../select/LmSelect';
import * as icons from './icons';

/**
 * A drawing wins over a letter when both are given, and with neither the button stays empty. The
 * name goes through `displayText` before it is shown.
 */
interface ButtonFace {
  name: string;
  letter?: string;
  drawing?: Parameters<typeof icon>[0];
}

/** What a button does, by the browser's own name for it. */
const COMMANDS = {
  undo: { name: '撤销', drawing: UNDO_SVG },
  redo: { name: '重做', drawing: REDO_SVG },
  bold: { name: '加粗', letter: 'B' },
  italic: { name: '斜体', letter: 'I' },
  underline: { name: '下划线', letter: 'U' },
  justifyLeft: { name: '左对齐', drawing: icons.LEFT_SVG },
  justifyCenter: { name: '居中', drawing: icons.CENTRE_SVG },
  justifyRight: { name: '右对齐', drawing: icons.RIGHT_SVG },
  insertUnorderedList: { name: '项目符号', drawing: icons.BULLETS_SVG },
  insertOrderedList: { name: '编号', drawing: icons.NUMBERS_SVG },
} satisfies Record<string, ButtonFace>;

/**
 * Follows the keys of `COMMANDS`, so a new entry there is a valid button at once, but it shows by
 * default only when `ALL` lists it too.
 */
type Command = keyof typeof COMMANDS;

/**
 * The four extra names need a field or a popup. Each has its own branch in `add`, and what is left
 * over there must be a key of `COMMANDS`.
 */
export type RichTextButton = Command | 'size' | 'colour' | 'link' | 'picture';

/**
 * The order here is the order on the screen. It applies only when no buttons are given: an empty
 * list gives an empty toolbar.
 */
const ALL: readonly RichTextButton[] = [
  ...(['undo', 'redo', 'size', 'colour', 'bold', 'italic', 'underline'] as const),
  ...(['justifyLeft', 'justifyCenter', 'justifyRight', 'insertUnorderedList', 'insertOrderedList'] as const),
  ...(['link', 'picture'] as const),
];

/** The seven sizes that browsers know, in pixels. */
const SIZES = [10, 13, 16, 18, 24, 32, 48];

interface ToolbarOptions {
  prefix: string;
  buttons?: readonly RichTextButton[];
  /**
   * Without it the picture popup has no file field. The toolbar does not wait for the promise.
   */
  uploadImage?: (file: File) => Promise<void>;
  /**
   * The argument is always text: '1' to '7' for `fontSize`, a CSS colour for `foreColor`, an
   * address for links and pictures.
   */
  run(command: string, argument?: string): void;
}

/** An address without a protocol is one of the web. None of them can run a script. */
const linkTo = (address: string) => (/^(https?:|mailto:|\/|#)/i.test(address) ? address : `https://${address}`);

export class Toolbar {
  readonly el: HTMLElement;
  /**
   * Holds plain commands only. The link and picture buttons are left out, because they have no
   * pressed state to show.
   */
  private readonly buttons = new Map<Command, ElementWrapper>();
  private size?: LmSelect<string>;
  private colour?: LmColorPicker;
  private readonly parts: { destroy(): void; setDisabled?(disabled: boolean): void }[] = [];

  constructor(private readonly options: ToolbarOptions) {
    // A press leaves the selection in the text. The fields of popups take the focus, and the text remembers its place.
    this.el = h('div', `${options.prefix}-toolbar`)
      .attr('role', 'toolbar')
      .on('mousedown', (event) => {
        // Cancelling the press keeps the focus where it is, and the click still follows. Inside an
        // input the press must go through, or the caret could not be placed there.
        if (!(event.target as Element).closest('input')) event.preventDefault();
      }).el;
    // Has to come after `el` is set, since the builders append to it.
    for (const button of options.buttons ?? ALL) this.add(button);
  }

  /** Shows which looks the selected text has. */
  update(): void {
    for (const [command, button] of this.buttons) {
      // Undo and redo are single acts without a state, so they never get `aria-pressed`.
      if (command !== 'undo' && command !== 'redo') button.attr('aria-pressed', document.queryCommandState(command));
    }
    // The browser answers with the same '1' to '7' that the options use as values, so '3' shows as
    // 16px.
    this.size?.setValue(document.queryCommandValue('fontSize'));
    this.colour?.setValue(document.queryCommandValue('foreColor'));
  }

  setDisabled(disabled: boolean): void {
    for (const button of this.buttons.values()) button.disabled(disabled);
    // This also reaches the link and picture buttons, through the entries that `addAddress` leaves
    // in `parts`.
    for (const part of this.parts) part.setDisabled?.(disabled);
  }

  destroy(): void {
    for (const part of this.parts) part.destroy();
  }

  private add(button: RichTextButton): void {
    const { run, uploadImage } = this.options;
    if (button === 'size') this.addSizes();
    else if (button === 'colour') this.addColour();
    else if (button === 'link') {
      this.addAddress('链接', icons.LINK_SVG, '链接地址', (address) => run('createLink', linkTo(address)));
    } else if (button === 'picture') {
      // A picture's address is passed on as typed, so a relative one stays relative.
      this.addAddress('图片', icons.PICTURE_SVG, '图片地址', (address) => run('insertImage', address), uploadImage);
    } else
      this.buttons.set(
        button,
        this.addButton(COMMANDS[button], button).on('click', () => run(button)),
      );
  }

  private addButton({ name, letter, drawing }: ButtonFace, look = ''): ElementWrapper {
    const title = displayText(name);
    const button = h('button', `${this.options.prefix}-button ${this.options.prefix}-${look}`);
    // Without this type a press would submit a form around the toolbar.
    button.attr({ type: 'button', title, 'aria-label': title });
    if (drawing) button.child(icon(drawing));
    else button.innerText(letter ?? '');
    this.el.append(button.el);
    return button;
  }

  private addSizes(): void {
    // The `fontSize` command takes a place from 1 to 7, not pixels. 18px is at index 3 of `SIZES`,
    // so its value is '4'.
    const select = new LmSelect<string>(this.el, {
      size: 'small',
      label: displayText('字号'),
      placeholder: displayText('字号'),
      options: SIZES.map((size, place) => ({ value: String(place + 1), label: `${size}px` })),
      onChange: (size) => {
        // An empty choice is no size and runs nothing.
        if (size) this.options.run('fontSize', size);
      },
    });
    this.size = select;
    this.parts.push(select);
  }

  private addColour(): void {
    const title = displayText('文字颜色');
    const picker = new LmColorPicker(this.el, {
      size: 'small',
      label: title,
      value: '#333333',
      disabledAlpha: true,
      // A drag would be many steps to take back.
      onChangeComplete: (colour) => this.options.run('foreColor', colour.toCssString()),
    });
    picker.rootElement.title = title;
    this.colour = picker;
    this.parts.push(picker);
  }

  /** A button with a field for an address below it, and for a file where there is a place to store it. */
  private addAddress(
    name: string,
    drawing: ButtonFace['drawing'],
    hint: string,
    take: (address: string) => void,
    upload?: (file: File) => Promise<void>,
  ): void {
    const button = this.addButton({ name, drawing });
    const panel = h('div', `${this.options.prefix}-address`);
    // Both popup handlers name constants that are assigned further down or by this very statement.
    // That works because they run only on later events.
    const popup = new Popup({
      anchor: button.el,
      owner: button.el,
      element: panel.el,
      rules: { gap: 4, flip: 4, clamp: 4, shift: true },
      onDismiss: () => popup.close(),
    });
    const input = new LmInput(panel.el, {
      size: 'small',
      placeholder: displayText(hint),
      onPressEnter: (event) => {
        // The same press would begin a line in the text, which has the focus by then.
        event.preventDefault();
        confirm();
      },
    });
    const confirm = () => {
      // Enter and the button both end here. The address is read before the field is emptied for
      // the next time, and one of spaces only closes the popup.
      const address = input.getValue().trim();
      popup.close();
      input.setValue('');
      if (address) take(address);
    };
    const ok = new LmButton(panel.el, {
      size: 'small',
      type: 'primary',
      children: displayText('确定'),
      onClick: confirm,
    });
    this.parts.push(input, ok, popup);
    if (upload) {
      const file = h('input').attr({ type: 'file', accept: 'image/*', 'aria-label': displayText('上传图片') });
      file.on('change', () => {
        const [chosen] = file.el.files ?? [];
        // Without emptying the field, choosing the same file again would fire no change. The file
        // taken out above stays usable.
        file.el.value = '';
        popup.close();
        if (chosen) void upload(chosen);
      });
      panel.child(file);
    }
    button.on('click', () => {
      if (popup.isOpen) popup.close();
      else {
        popup.open();
        // Only after opening, as a field that is not displayed cannot take the focus.
        input.focus();
      }
    });
    // The button needs no destroying of its own, but it is missing from `buttons` and would
    // otherwise stay enabled.
    this.parts.push({ destroy: () => {}, setDisabled: (disabled) => void button.disabled(disabled) });
  }
}
