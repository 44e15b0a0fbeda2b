/*
 * Draws the panel in which an author sets up the buttons above a report: checkboxes to show or
 * hide them, an accordion to sort them and one form for the open button. The list itself lives in
 * the host's report. An edit builds a new list, `write` hands it to the host, and `show` reads it
 * back. `show` rebuilds the accordion only when keys, order or visibility differ from the last
 * drawing, and otherwise renews titles and form in place.
 */
import './panel.css';
import './texts';
import { isEqual } from 'lodash';
import Sortable from 'sortablejs';
import type { ParamsConfig } from '../../../contracts/query';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { getEtlTaskSimp } from '../../../services/etlTask';
import { getReportList } from '../../../services/queryPlans';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmCheckbox } from '../../../widgets/choice/LmCheckbox';
import { LmCollapse } from '../../../widgets/layout/LmCollapse';
import { toolbarIconsArray } from '../../grid/designer/toolbarIcons';
import { defaultToolbarButtons } from '../../grid/model/settings';
import { buttonColor, buttonIcon, buttonLabel, pictureOf } from '../../output/toolbar/buttonLook';
import { ButtonType, ExportKind, isShown } from '../../output/toolbar/buttons';
import type { Control, DesignHost, OwnControl, Row, SettingsForm } from '../contracts';
import { settingsForm } from '../settings';
import { keyOf, moveShown, switched, withCustomButton, withLook } from './list';

const NAME = 'lm-report-buttons';
/**
 * The values are stored as a button's `eventType`. Within this module the name hides the browser's
 * own `Event`.
 */
const Event = { Report: 1, Address: 2, Page: 3, Tasks: 4 } as const;
/** Tasks of this mode run by themselves alone. */
const NOT_BY_HAND = 1;

const EVENTS = [
  { name: '打开报表', value: Event.Report },
  { name: '打开网址', value: Event.Address },
  { name: '通知所在页面', value: Event.Page },
  { name: '执行任务', value: Event.Tasks },
];
const WINDOWS = [
  { name: '新窗口', value: 1 },
  { name: '当前窗口', value: 0 },
];
const EXPORTS = [
  { name: 'CSV', value: ExportKind.Csv },
  { name: '文本', value: ExportKind.Text },
  { name: 'PDF', value: ExportKind.Pdf },
  { name: 'Excel', value: ExportKind.Excel },
  { name: '批量导出', value: ExportKind.Batch },
];

interface Choice {
  name: string;
  value: number | string;
}

/** The icons that there are, and one of the author's own where the button has it. */
function iconChoice(stored: unknown, change: (name: unknown) => void): OwnControl {
  const el = h('div', `${NAME}-icons`).attr('role', 'radiogroup').el;
  const names = toolbarIconsArray.map(({ name }) => name);
  const own = String(stored ?? '');
  // A stored icon that isn't in the set comes last, so that the present choice can be seen and
  // taken again. With nothing stored there is no extra entry.
  for (const name of own && !names.includes(own) ? [...names, own] : names) {
    const button = h('button').attr({ type: 'button', role: 'radio', 'aria-checked': String(name === own) });
    // Only the label is cut, as an icon of the author's own may have a long name; `change` gets it
    // whole.
    button.attr('aria-label', name.slice(0, 40)).child(pictureOf(name));
    button.on('click', () => {
      // These are plain buttons with the role of radios, so the others have to be unchecked by
      // hand.
      for (const other of el.children) other.setAttribute('aria-checked', String(other === button.el));
      change(name);
    });
    el.append(button.el);
  }
  return { el };
}

/** The buttons above the report, as readers have them. Every edit is in the report at once. */
export class ToolbarButtons {
  readonly el = h('div', NAME).el;
  private readonly switches = h('div', `${NAME}-switches`).el;
  private readonly place = h('div').el;
  /**
   * One form serves all buttons: `fill` moves its element into the entry that is open.
   */
  private readonly form: SettingsForm<SheetToolbarButton>;
  private readonly add: LmButton;
  private readonly releases: Release[];
  /**
   * What `draw` makes and `release` destroys. `titles` has the shown buttons by key, `names` has
   * all buttons by place, hidden ones included.
   */
  private accordion:
    | {
        collapse: LmCollapse;
        sortable: Sortable;
        boxes: LmCheckbox[];
        titles: ReadonlyMap<string, HTMLElement>;
        names: readonly HTMLElement[];
      }
    | undefined;
  /**
   * Keys and visibility as last drawn; `undefined` makes the next `show` draw anew.
   */
  private drawn: unknown;
  /** The key of the open button. */
  private open: string | undefined;
  private tasks: Choice[] = [];
  private reports: Choice[] = [];
  private hasAsked = false;

  constructor(private readonly host: DesignHost) {
    this.form = settingsForm(this.rows(), (part) => this.change(part));
    this.el.append(this.switches, this.place);
    this.add = new LmButton(this.el, {
      type: 'dashed',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加自定义按钮'),
      onClick: () => {
        const next = withCustomButton(this.buttons, displayText('自定义按钮'));
        // Set before the write, so that the drawing it causes already opens the new button.
        this.open = keyOf(next.at(-1)!, next.length - 1);
        this.write(next);
      },
    });
    // The constructor draws nothing itself: the first drawing waits for this event.
    this.releases = [host.on('sheet', () => this.show())];
  }

  private get buttons(): readonly SheetToolbarButton[] {
    // The defaults are stored only with the first edit, and then as a whole list. An empty list is
    // kept as it is and doesn't bring them back.
    return this.host.report.toolbarButtonList ?? defaultToolbarButtons();
  }

  private write(toolbarButtonList: SheetToolbarButton[]): void {
    this.host.set({ toolbarButtonList });
    this.show();
  }

  /**
   * Called once, in the constructor, when reports and tasks aren't there yet. Choices are
   * therefore given as functions that read the fields later.
   */
  private rows(): Row<SheetToolbarButton>[] {
    const isOf = (type: number) => (button: SheetToolbarButton) => Number(button.type) === type;
    const [isPrint, isExport, isCustom] = [isOf(ButtonType.Print), isOf(ButtonType.Export), isOf(ButtonType.Custom)];
    // Makes a condition on what a click does, which counts for custom buttons only. With `Report`
    // and `Address`, for example, the choice of window shows for `eventType` 1 and 2, but not for
    // 4.
    const does =
      (...events: number[]) =>
      (button: SheetToolbarButton) =>
        isCustom(button) && events.includes(Number(button.eventType));
    const parameters: Control = {
      kind: 'many',
      options: () => {
        const config = this.host.report.paramsConfig as Partial<ParamsConfig> | undefined;
        return (config?.paramsManagement?.paramsConfig ?? []).map(({ id, name }) => ({ name, value: id }));
      },
    };
    const toggle: Control = { kind: 'switch' };
    return [
      { key: 'text', label: '名称', control: { kind: 'text' } },
      { key: 'showText', label: '显示名称', control: toggle },
      { key: 'showIcon', label: '显示图标', control: toggle },
      { key: 'icon', label: '图标', control: { kind: 'own', create: iconChoice } },
      { key: 'color', label: '颜色', control: { kind: 'colour' } },
      {
        key: 'exportTypeSelect',
        label: '导出类型',
        control: { kind: 'checks', options: () => EXPORTS },
        shown: isExport,
      },
      { key: 'exportFileName', label: '文件名', control: { kind: 'text' }, shown: isExport },
      { key: 'exportHiddenColumns', label: '导出隐藏行列', control: toggle, shown: isExport },
      { key: 'exportFormulas', label: '导出公式', control: toggle, shown: isExport },
      { key: 'exportEmptySheets', label: '导出空页签', control: toggle, shown: isExport },
      { key: 'isBatchExport', label: '批量导出', control: toggle, shown: isExport },
      {
        key: 'exportParams',
        label: '批量参数',
        control: parameters,
        shown: (button) => isExport(button) && Boolean(button.isBatchExport),
      },
      { key: 'isBatchPrint', label: '批量打印', control: toggle, shown: isPrint },
      {
        key: 'printParams',
        label: '批量参数',
        control: parameters,
        shown: (button) => isPrint(button) && Boolean(button.isBatchPrint),
      },
      { key: 'eventType', label: '点击后', control: { kind: 'select', options: () => EVENTS }, shown: isCustom },
      {
        key: 'reportId',
        label: '报表',
        control: { kind: 'select', options: () => this.reports },
        shown: does(Event.Report),
      },
      {
        key: 'customUrl',
        label: '网址',
        control: { kind: 'text', placeholder: 'https://' },
        shown: does(Event.Address),
      },
      {
        key: 'isOpen',
        label: '打开方式',
        control: { kind: 'radio', options: () => WINDOWS },
        shown: does(Event.Report, Event.Address),
      },
      { key: 'task', label: '任务', control: { kind: 'many', options: () => this.tasks }, shown: does(Event.Tasks) },
    ];
  }

  /** What a missing setting means to readers shows, so that a look at a button changes nothing. */
  private valueOf(button: SheetToolbarButton): SheetToolbarButton {
    const { task, color = '#2c3e50' } = button;
    // The order matters: defaults first, the button's own settings over them, then the values that
    // need a fixed form. A button with only type and id gets `exportEmptySheets` 1, and a `task`
    // of 4 becomes `[4]`, a missing one `[]`. The result is for the form alone and isn't written
    // back.
    return {
      ...{ showIcon: true, showText: true, isOpen: 0, isBatchExport: false, isBatchPrint: false },
      ...{ exportHiddenColumns: 0, exportFormulas: 0, exportEmptySheets: 1, exportTypeSelect: [] },
      ...button,
      text: buttonLabel(button),
      color,
      task: [task ?? []].flat(),
    };
  }

  private change(part: Partial<SheetToolbarButton>): void {
    // `withLook` hides the button once both icon and text are off. It then leaves the accordion,
    // and its checkbox brings it back. With no button open, no key matches and the list keeps its
    // content.
    this.write(
      this.buttons.map((button, place) => (keyOf(button, place) === this.open ? withLook(button, part) : button)),
    );
  }

  private show(): void {
    // Behind another tab nobody sees it; it is shown anew when it comes to the front.
    if (!this.el.checkVisibility()) return;
    this.askChoices();
    const { buttons } = this;
    // Name, colour and the like are left out on purpose: an edit to them must not rebuild the
    // accordion around the field in use.
    const order = buttons.map((button, place) => [keyOf(button, place), isShown(button)]);
    if (!isEqual(order, this.drawn)) {
      this.drawn = order;
      this.draw(buttons);
    }
    // While its name is typed the rest stays as it is.
    for (const [place, button] of buttons.entries()) this.drawTitle(button, place);
    // A hidden button has no entry, so there is no form to load even if its key is still the open
    // one.
    const current = buttons.find((button, place) => isShown(button) && keyOf(button, place) === this.open);
    if (current) this.form.load(this.valueOf(current));
  }

  /** Reports and tasks to choose from, read when the panel is first seen. */
  private askChoices(): void {
    if (this.hasAsked) return;
    // Set before the requests go out: `show` runs on every edit and on each answer, and would
    // otherwise ask again each time.
    this.hasAsked = true;
    const quiet = (error: unknown) => {
      console.error('[toolbar buttons]', error);
      // The lists stay as they are, and the next `show` asks for both again.
      this.hasAsked = false;
    };
    getEtlTaskSimp().then((tasks) => {
      const byHand = tasks.filter(({ mode }) => Number(mode) !== NOT_BY_HAND);
      this.tasks = byHand.map(({ id, name }) => ({ name: name ?? String(id), value: id }));
      this.show();
    }, quiet);
    getReportList().then((answer) => {
      // The answer may be the bare list or an object with the list under `results`.
      const reports = Array.isArray(answer) ? answer : answer.results;
      // The choice stores an address, not the id: report 9 becomes `/report-preview?id=9`.
      this.reports = reports.map(({ id, name }) => ({ name, value: `/report-preview?id=${id}` }));
      this.show();
    }, quiet);
  }

  private drawTitle(button: SheetToolbarButton, place: number): void {
    // Hidden buttons have no title, but their name beside the checkbox still has to be renewed.
    const title = this.accordion?.titles.get(keyOf(button, place));
    const { showIcon = true } = button;
    // An icon that is switched off or missing leaves an empty part, which the filter takes out
    // before the parts go into the page.
    const parts = [showIcon && buttonIcon(button)?.css('color', buttonColor(button)).el, buttonLabel(button)].filter(
      Boolean,
    );
    title?.replaceChildren(...(parts as (string | Node)[]));
    this.accordion?.names[place]?.replaceChildren(buttonLabel(button));
  }

  private draw(buttons: readonly SheetToolbarButton[]): void {
    // The old widgets go first, as the new ones are put into the same two elements.
    this.release();
    const keyed = buttons.map((button, place) => ({ button, key: keyOf(button, place) }));
    const shown = keyed.filter(({ button }) => isShown(button));
    const { boxes, names } = this.drawSwitches(buttons);
    // Titles and names are empty at first; `show` fills them right after the drawing.
    const titles = new Map(shown.map(({ key }) => [key, h('span', `${NAME}-title`).el]));
    const contents = new Map(shown.map(({ key }) => [key, h('div').el]));
    // Puts the form into the open entry. An element has only one place in the page, so this also
    // takes it out of the entry that had it before. Buttons of type `Page` get a note instead, as
    // they have no settings.
    const fill = () => {
      const current = shown.find(({ key }) => key === this.open);
      if (!current) return;
      const isPage = Number(current.button.type) === ButtonType.Page;
      contents
        .get(current.key)!
        .replaceChildren(isPage ? h('p').innerText(displayText('没有配置项')).el : this.form.el);
      this.form.load(this.valueOf(current.button));
    };
    const collapse = new LmCollapse(this.place, {
      accordion: true,
      size: 'small',
      activeKey: this.open ?? null,
      items: shown.map(({ key }) => ({ key, label: titles.get(key)!, children: contents.get(key)! })),
      // When the last entry is folded the list of keys is empty: `key` is undefined, nothing is
      // open and `fill` returns early.
      onChange: ([key]) => {
        this.open = key;
        fill();
      },
    });
    // An entry that is open from the start gets its form here, without waiting for a click.
    fill();
    // The entries are the shown buttons only, so the indexes of a drag are places among those,
    // just as `moveShown` counts them.
    const sortable = Sortable.create(collapse.rootElement, {
      handle: '.lm-collapse-header',
      animation: 150,
      onEnd: ({ oldIndex = 0, newIndex = 0 }) => {
        if (oldIndex === newIndex) return;
        // Buttons without an id have their place as key. After a move their keys read `place 0`,
        // `place 1` as before, and `show` would take the old drawing for current. Clearing it
        // forces a new one.
        this.drawn = undefined;
        this.write(moveShown(this.buttons, oldIndex, newIndex));
      },
    });
    this.accordion = { collapse, sortable, boxes, titles, names };
  }

  private drawSwitches(buttons: readonly SheetToolbarButton[]) {
    // With two of three buttons shown, the box for all is neither on nor off but indeterminate;
    // with an empty list it is checked, as 0 equals 0.
    const count = buttons.filter(isShown).length;
    const names = buttons.map(() => h('span').el);
    const all = new LmCheckbox(this.switches, {
      children: displayText('全部'),
      checked: count === buttons.length,
      indeterminate: count > 0 && count < buttons.length,
      // Reads the list at the time of the click: names and colours may have changed since the
      // drawing, and the `buttons` passed in would undo that.
      onChange: (isOn) => this.write(this.buttons.map((button) => switched(button, isOn))),
    });
    const single = buttons.map(
      (button, place) =>
        new LmCheckbox(this.switches, {
          children: names[place],
          checked: isShown(button),
          // `place` counts hidden buttons too, unlike the indexes of a drag.
          onChange: (isOn) =>
            this.write(this.buttons.map((other, index) => (index === place ? switched(other, isOn) : other))),
        }),
    );
    return { boxes: [all, ...single], names };
  }

  private release(): void {
    // Sorting works on the root element of the collapse, so it ends before that goes. Before the
    // first drawing there is nothing to release.
    this.accordion?.sortable.destroy();
    this.accordion?.collapse.destroy();
    for (const box of this.accordion?.boxes ?? []) box.destroy();
    this.accordion = undefined;
  }

  destroy(): void {
    for (const release of this.releases) release();
    this.release();
    // The form and the add button outlive each redrawing, so they end here and not in `release`.
    this.form.destroy();
    this.add.destroy();
    this.el.remove();
  }
}
