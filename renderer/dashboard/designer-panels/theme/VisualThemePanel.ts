/*
 * Lets an author pick a theme preset or override single fields by module, and tells the host about
 * it through two events. Every change builds a new draft, which goes to the runtime first, so that
 * the controls can read the merged values from its snapshot, and then to the host as a preview in
 * the next animation frame. Applying makes the draft the applied theme; cancelling puts the
 * applied theme back. The draft and the applied theme can be the same object, so changes must copy
 * and never write into either.
 */
import { iconButton } from '../../../widgets/button/iconButton';
import '../form.css';
import './theme-panel.css';
import { DashboardThemeRuntime } from '../../../charts/core/theme/DashboardThemeRuntime';
import { DASHBOARD_THEME_PRESETS } from '../../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME } from '../../../contracts/dashboard';
import type { DesignerOptions } from '../../../contracts/designer';
import type { VisualTheme } from '../../../contracts/widget';
import { deepCopy, type PlainRecord, recordOf } from '../../../kernel/records';
import { EventRegistry } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmSegmented } from '../../../widgets/choice/LmSegmented';
import { RESET_SVG } from '../icons';
import { cssPrefix, type TextKey, t } from '../toolkit';
import { type ThemeControl, themeControls } from './controls';
import { createVisualTheme, deletePath, hasPath, MODULES, type ModuleKey, setPath, valueAt } from './draft';
import { FIELDS, type ThemeField } from './fields';
import { renderPresets } from './presets';

const NAME = `${cssPrefix}-visual-theme`;

const MODULE_TITLES: Readonly<Record<ModuleKey, TextKey>> = {
  dashboard: 'yemian',
  component: 'zujian',
  chart: 'tubiao2',
  table: 'biaoge',
  filter: 'guolv',
};

type Tab = 'preset' | 'custom';

interface PanelEvents {
  /** The theme to show. Unless it is a draft, it is the one that the dashboard has. */
  preview(theme: VisualTheme, isDraft: boolean): void;
  /** The theme to keep. */
  apply(theme: VisualTheme): void;
}

interface PanelOptions extends Pick<DesignerOptions, 'uploadImage'> {
  /** Hosts with a heading and buttons of their own leave those of the panel out. */
  isBare?: boolean;
}

/**
 * The look of a whole dashboard: a preset, and what its author changes. Every change goes into a draft, which the host
 * shows and either takes over or drops. Hosts hand over the theme of the dashboard whenever that has changed.
 */
export class VisualThemePanel extends EventRegistry<PanelEvents> {
  /**
   * Hidden until update() brings the appearance version that has themes; while it is hidden,
   * render() leaves the body empty.
   */
  readonly el = h('section', `${NAME}-panel ${cssPrefix}-form`).el;
  private appliedTheme = createVisualTheme(null);
  /**
   * Must stand before the runtime below, whose initializer reads it.
   */
  private draftTheme = createVisualTheme(null);
  private readonly runtime = new DashboardThemeRuntime(this.draftTheme);
  private tab: Tab = 'preset';
  private module: ModuleKey = 'dashboard';
  /**
   * What the body shows now and has to be destroyed when it goes. The preset tab adds nothing
   * here.
   */
  private controls: ThemeControl[] = [];
  /**
   * Handle of the latest preview request. Cancelling one that has already run, or the initial 0,
   * does nothing.
   */
  private frame = 0;

  private readonly status = h('span', `${NAME}-status`);
  private readonly body = h('div', `${NAME}-body`);
  private readonly tabs: LmSegmented<Tab>;
  private readonly buttons: readonly LmButton[];

  constructor(private readonly options: PanelOptions = {}) {
    super();
    const heading = h('div', `${NAME}-heading`).children(h('span').innerText(t('zhutishezhi')), this.status);
    const tabs = h('div', `${NAME}-tabs`);
    this.tabs = new LmSegmented<Tab>(tabs.el, {
      block: true,
      size: 'small',
      options: [
        { value: 'preset', label: t('themePreset') },
        { value: 'custom', label: t('zidingyi') },
      ],
      onChange: (tab) => {
        this.tab = tab;
        this.render();
      },
    });
    const footer = h('div', `${NAME}-footer`);
    this.buttons = [
      new LmButton(footer.el, { size: 'small', children: t('quxiao'), onClick: () => this.cancel() }),
      new LmButton(footer.el, {
        size: 'small',
        type: 'primary',
        children: t('themeApply'),
        onClick: () => this.apply(),
      }),
    ];
    // A bare panel still creates its status and buttons, because showState() writes to them; they
    // are just not attached. The parts that are false drop out in elementsOf.
    this.el.append(...[!options.isBare && heading, tabs, this.body, !options.isBare && footer].flatMap(elementsOf));
    this.el.hidden = true;
    // Has to come after the buttons are assigned, since it loops over them.
    this.showState();
  }

  /** Whether the author has changed something that the dashboard doesn't have. */
  get isDraft(): boolean {
    // Compares text, so a value that is changed and then changed back is no draft any more, as
    // long as the keys stand in the same order.
    return JSON.stringify(this.draftTheme) !== JSON.stringify(this.appliedTheme);
  }

  /** Takes over the theme of the dashboard, and drops a draft. Dashboards without themes have no such panel. */
  update({ appearanceVersion, visualTheme }: { appearanceVersion?: number; visualTheme?: VisualTheme | null }): void {
    // A call without a version leaves the panel as visible as it was.
    if (appearanceVersion !== undefined) this.el.hidden = appearanceVersion !== APPEARANCE_VERSION_THEME;
    if (visualTheme) {
      // Must be read before the applied theme is replaced, or the new theme would be compared with
      // the old draft.
      const wasDraft = this.isDraft;
      this.appliedTheme = createVisualTheme(visualTheme);
      this.take(this.appliedTheme);
      // The host still shows the dropped draft, so it gets a preview with isDraft false. This also
      // cancels a draft preview that is still waiting.
      if (wasDraft) this.preview();
    }
    this.render();
  }

  changeBasePreset(presetId: string): void {
    const preset = DASHBOARD_THEME_PRESETS.find(({ id }) => id === presetId);
    // An unknown id and the preset already in use change nothing.
    if (!preset || presetId === this.draftTheme.presetId) return;
    // The overrides stay, so the author's own values lie over the new preset as they did over the
    // old one.
    this.change({ ...this.draftTheme, presetId, presetVersion: preset.version });
    this.render();
  }

  /** Without a value, that of the preset shows again. */
  updateOverride(module: ModuleKey, { key }: Pick<ThemeField, 'key'>, value: unknown): void {
    // With module "component", key "border.width" and value 2, overrides.component.border.width
    // becomes 2, while the other modules and the other border members are carried over. It doesn't
    // render: the control that reports the value stays in place.
    const own = recordOf(this.draftTheme.overrides[module]);
    const next: PlainRecord = value === undefined ? deletePath(own, key) : setPath(own, key, value);
    this.change({ ...this.draftTheme, overrides: { ...this.draftTheme.overrides, [module]: next } });
  }

  /** Hosts also call it before they save: what is seen is saved. */
  apply(): void {
    if (!this.isDraft) return;
    // From here on isDraft is false, which is why showState() comes after it and disables the
    // buttons.
    this.appliedTheme = this.draftTheme;
    this.showState();
    // A waiting preview would otherwise reach the host after the theme had been applied.
    cancelAnimationFrame(this.frame);
    // The host gets a copy, so what it does with it can't alter the theme that isDraft compares
    // with.
    this.trigger('apply', deepCopy(this.appliedTheme));
  }

  cancel(): void {
    if (!this.isDraft) return;
    this.take(this.appliedTheme);
    this.preview();
    this.render();
  }

  destroy(): void {
    // Keeps a waiting preview from being triggered after the panel is gone.
    cancelAnimationFrame(this.frame);
    this.clear();
    this.tabs.destroy();
    for (const button of this.buttons) button.destroy();
    this.runtime.destroy();
    this.el.remove();
  }

  private take(theme: VisualTheme): void {
    this.draftTheme = theme;
    // The runtime has to follow the draft at once, because renderField() reads its snapshot right
    // after a change. The host is told by preview() instead.
    this.runtime.setVisualTheme(theme, { notify: false });
    this.showState();
  }

  private change(theme: VisualTheme): void {
    this.take(theme);
    this.preview();
  }

  /** A dragged colour changes more often than the page is drawn. */
  private preview(): void {
    cancelAnimationFrame(this.frame);
    // The draft is read when the frame runs, not when it is requested. Three changes before the
    // next frame cancel two requests and give one preview with the last value.
    this.frame = requestAnimationFrame(() => this.trigger('preview', deepCopy(this.draftTheme), this.isDraft));
  }

  private showState(): void {
    const { isDraft } = this;
    this.status.innerText(t(isDraft ? 'themeDraftPreview' : 'themeApplied')).active(isDraft, 'draft');
    for (const button of this.buttons) button.setDisabled(!isDraft);
  }

  private clear(): void {
    // splice(0) empties the list before anything is destroyed, so a second call finds nothing to
    // destroy twice.
    for (const control of this.controls.splice(0)) control.destroy();
  }

  /**
   * Shows the tab anew. The body itself stays, and with it how far it is scrolled. When a theme can't be shown, what was
   * there stays too.
   */
  private render(): void {
    // The old controls are set aside and live on until the new ones are in the page. renderTab()
    // fills the fresh list.
    const before = this.controls;
    this.controls = [];
    try {
      // renderTab() runs before replaceChildren() does, so an error in it leaves the body
      // untouched.
      this.body.el.replaceChildren(...(this.el.hidden ? [] : this.renderTab()));
    } catch (error) {
      console.error('Failed to render visual theme panel', error);
      // Destroys the controls that were built before the error; then the old list comes back,
      // matching what is still shown.
      this.clear();
      this.controls = before;
      return;
    }
    for (const control of before) control.destroy();
  }

  private renderTab(): HTMLElement[] {
    if (this.tab === 'preset') return [renderPresets(this.draftTheme.presetId, (id) => this.changeBasePreset(id))];
    const modules = h('div', `${NAME}-modules`);
    const choice = new LmSegmented<ModuleKey>(modules.el, {
      block: true,
      size: 'small',
      value: this.module,
      options: MODULES.map((value) => ({ value, label: t(MODULE_TITLES[value]) })),
      onChange: (module) => {
        this.module = module;
        this.render();
      },
    });
    // Listed with the field controls so that the next render destroys the module choice too.
    this.controls.push({ el: modules.el, destroy: () => choice.destroy() });
    return [modules.el, ...FIELDS[this.module].map((field) => this.renderField(this.module, field))];
  }

  private renderField(module: ModuleKey, field: ThemeField): HTMLElement {
    const row = h('div', `${cssPrefix}-row`);
    // choose is declared further down; that works because the reset button calls it on a click,
    // after this method has run.
    const reset = this.renderResetField(() => choose(undefined));
    const ownValue = () => valueAt(this.draftTheme.overrides[module], field.key);
    // For values that come in while the author types or drags: the control isn't rebuilt and keeps
    // its state. Only the reset button follows.
    const change = (value: unknown) => {
      this.updateOverride(module, field, value);
      reset.disabled(!hasPath(this.draftTheme.overrides[module], field.key));
    };
    let control: ThemeControl | undefined;
    const build = () => {
      // -1 on the first build, when there is no control yet. Later builds replace the entry in its
      // place, so the list never holds a destroyed control.
      const place = this.controls.indexOf(control!);
      control?.destroy();
      control = themeControls[field.type]({
        field,
        value: valueAt(this.runtime.snapshot[module], field.key),
        own: ownValue(),
        options: this.options,
        change,
        choose,
      });
      if (place < 0) this.controls.push(control);
      else this.controls[place] = control;
      const label = h('span', `${cssPrefix}-row_label`).innerText(t(field.title));
      row.active(control.isWide, `${cssPrefix}-row_wide`);
      row.el.replaceChildren(
        h('div', `${cssPrefix}-row_line`).children(
          h('div', `${NAME}-name`).children(label, reset),
          h('div', `${cssPrefix}-row_control`).child(control.el),
        ).el,
      );
      reset.disabled(ownValue() === undefined);
    };
    // The change must come first, as build() reads the new value from the runtime and from the
    // draft.
    const choose = (value: unknown) => {
      change(value);
      build();
    };
    build();
    return row.el;
  }

  private renderResetField(reset: () => void): ElementWrapper {
    return iconButton(RESET_SVG, t('themeResetField'), reset).addClass(`${NAME}-reset-field`);
  }
}

const elementsOf = (part: ElementWrapper | false): HTMLElement[] => (part ? [part.el] : []);
