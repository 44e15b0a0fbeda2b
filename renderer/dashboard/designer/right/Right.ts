/*
 * Builds the right-hand panel with the settings of the whole dashboard and keeps it in step with
 * the designer's config. The constructor creates the parts, but they get their first update in an
 * idle moment; until then update returns at once. After that it passes the current config to the
 * parts, which decide for themselves whether to rebuild. Depending on the appearance version, the
 * theme section holds either a panel with a draft to try out and apply, or the older settings with
 * a button that restyles everything.
 */
import './right.css';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { APPEARANCE_VERSION_THEME, type DashboardConfig } from '../../../contracts/dashboard';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { SidePanel } from '../../../widgets/layout/SidePanel';
import { layOut } from '../../designer-panels';
import type { PanelContext, SchemaItem } from '../../designer-panels/contracts';
import { VisualThemePanel } from '../../designer-panels/theme/VisualThemePanel';
import { pageSettings, toolbarSettings } from '../../records/schema/dashboard';
import { ThemeSwitch } from '../assistant/ThemeSwitch';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { Part, Section } from './Part';
import { createPageForm } from './pageForm';
import { RDataConfig } from './RDataConfig';

const NO_FIELDS = { indexs: [], columns: [], selectors: [], filters: [], tooltips: [] };
/** However busy the page is, the settings are there then. */
const LATEST_MS = 1000;

/** The settings of the whole dashboard: page, toolbar, parameters, theme and datasets. */
export class Right {
  readonly #side = new SidePanel({ side: 'right', name: say('看板设置'), width: 340, least: 320, most: 500 });
  readonly #bar = new CustomScrollbar(this.#side.content);
  readonly #context: PanelContext;
  readonly #parts: { readonly el: HTMLElement; update(config: DashboardConfig): void; destroy(): void }[];
  #theme?: VisualThemePanel;
  /** Nothing is built before that. */
  #idle: number;

  constructor(private readonly designer: Designer) {
    this.#context = {
      options: designer.options,
      // Getters, because the designer replaces its config with each edit: a value copied here
      // would soon be out of date.
      get page() {
        return designer.config;
      },
      get sources() {
        return designer.sources;
      },
      fields: () => NO_FIELDS,
      preview: () => undefined,
    };
    const { type } = designer.options;
    // Decided once: the kind of theme section stays the same for the life of this panel.
    const isThemed = designer.config.appearanceVersion === APPEARANCE_VERSION_THEME;
    const section = (title: string, part: Pick<Part, 'el' | 'update' | 'destroy'>) =>
      new Section(say(title), part, () => designer.config);
    this.#parts = [
      this.#settings((config) => [
        ...pageSettings(config, type).filter((block) => !isTheme(block)),
        ...toolbarSettings(config),
      ]),
      section('查询参数', this.#params()),
      section('主题', isThemed ? new Part(themeParts, () => this.#createTheme()) : this.#olderTheme()),
      new Section(say('数据集'), this.#data(), () => designer.config),
    ];
    this.#side.content.append(h('div', 'lmchart-right lmchart-form').children(...this.#parts.map(({ el }) => el)).el);
    // The dashboard comes first.
    this.#idle = requestIdleCallback(
      () => {
        // Has to be cleared before the call, or update would take the panel for not ready and
        // return.
        this.#idle = 0;
        this.update();
      },
      { timeout: LATEST_MS },
    );
  }

  get el(): HTMLElement {
    return this.#side.el;
  }

  #settings(read: (config: DashboardConfig) => SchemaBlock[], pick?: (schema: SchemaItem[]) => SchemaItem[]): Part {
    return createPageForm(this.designer, this.#context, read, pick);
  }

  #params(): Part {
    const { designer } = this;
    const part = new Part(
      ({ paramsConfig }) => [paramsConfig],
      () => {
        // The form leaves the edited value in item.default, and the callback reads it back from
        // there.
        const item: SchemaItem = { key: 'paramsConfig', widget: 'params', default: designer.config.paramsConfig };
        return layOut([item], this.#context, () => {
          const next = { ...designer.config, paramsConfig: item.default as DashboardConfig['paramsConfig'] };
          // Has to come before the edit. The update that follows then finds the same paramsConfig
          // and leaves the form standing, where a rebuild would take away the field the author is
          // working in.
          part.take(next);
          designer.edit({ kind: 'canvasUpdate', keys: ['paramsConfig'] }, next, 'params');
        });
      },
    );
    return part;
  }

  /** Mode and colours of a dashboard without a visual theme, and the way to restyle all of it for them. */
  #olderTheme(): Pick<Part, 'el' | 'update' | 'destroy'> {
    const { designer } = this;
    const { type, restyle } = designer.options;
    const settings = this.#settings(
      (config) => pageSettings(config, type).filter(isTheme),
      ([block]) => block?.children ?? [],
    );
    // The theme that the last complete restyling ended with, at first that of the opened
    // dashboard. It goes to the switch together with the theme now chosen.
    let styled = designer.config.theme ?? {};
    const el = h('div').child(settings.el).el;
    const themes = new ThemeSwitch(designer);
    const button = new LmButton(el, {
      size: 'small',
      block: true,
      children: say('切换完整风格'),
      async onClick() {
        const theme = designer.config.theme ?? {};
        await themes.run(theme, styled);
        // Read again after the wait, because the run may have replaced the config.
        styled = designer.config.theme ?? {};
      },
    });
    return {
      el,
      // The button needs a page that can restyle as well as a chosen mode and preset; if one is
      // missing, it is disabled.
      update(config) {
        settings.update(config);
        const { mode, preset } = config.theme ?? {};
        button.setDisabled(!restyle || !mode || !preset);
      },
      destroy() {
        settings.destroy();
        button.destroy();
      },
    };
  }

  /** Every change of a theme is shown on the canvas, and counts when its author applies it. */
  #createTheme(): VisualThemePanel {
    const { designer } = this;
    const { appearanceVersion, visualTheme } = designer.config;
    const panel = new VisualThemePanel(designer.options);
    // A theme that is no draft clears the preview, and the canvas shows the dashboard's own again.
    panel.on('preview', (theme, isDraft) => designer.previewTheme(isDraft ? theme : null));
    panel.on('apply', (theme) => {
      // Applied first and cleared afterwards, so the canvas doesn't fall back to the old theme in
      // between.
      designer.canvas.applyVisualTheme(theme);
      designer.previewTheme(null);
    });
    panel.update({ appearanceVersion, visualTheme });
    // Part can build the panel anew, so this has to point to the latest one: hasDraft and
    // applyDraft ask it.
    this.#theme = panel;
    return panel;
  }

  /** The list brings itself up to date, and keeps what is searched in it. */
  #data() {
    const el = h('div').el;
    let list: RDataConfig | undefined;
    return {
      el,
      // Called by the section once it is unfolded, so the list is built on first sight. The new
      // list updates itself in its constructor and needs no second call.
      update: () => {
        if (list) return list.update();
        list = new RDataConfig(this.designer);
        el.append(list.el);
      },
      destroy: () => list?.destroy(),
    };
  }

  /** Whether a theme is tried out that the dashboard doesn't have. */
  get hasDraft(): boolean {
    // False too while the theme section has never been unfolded, as there is no panel yet.
    return this.#theme?.isDraft === true;
  }

  /** What is seen is saved. */
  applyDraft(): void {
    this.#theme?.apply();
  }

  update(): void {
    if (this.#idle) return;
    for (const part of this.#parts) part.update(this.designer.config);
  }

  destroy(): void {
    // Otherwise the callback could still build parts after they were destroyed. Once it has run,
    // the handle is 0 and cancelling does nothing.
    cancelIdleCallback(this.#idle);
    for (const part of this.#parts) part.destroy();
    this.#bar.destroy();
    this.#side.destroy();
  }
}

/**
 * Divides the page settings: the first part leaves these blocks out, and the older theme section
 * shows nothing else of them.
 */
const isTheme = ({ key }: SchemaBlock) => key === 'theme';
const themeParts = ({ visualTheme, appearanceVersion }: DashboardConfig) => [visualTheme, appearanceVersion];
