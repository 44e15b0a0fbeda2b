import './layout.css';
import type { DesignerOptions, EditedWidget, WidgetEditor } from '../../contracts/designer';
import type { ChartOptionV2 } from '../../contracts/widget';
import { EventRegistry } from '../../widgets/base/events';
import { LmModal } from '../../widgets/modal/LmModal';
import type { Surroundings } from './binding/Session';
import { Workbench } from './Workbench';

interface Events {
  saveData: (saved: ChartOptionV2) => void;
  canel: (type: string) => void;
}

/** The editor of one widget, which covers the window. It may be shown again and again. */
export class ControlDesigner implements WidgetEditor {
  readonly #events = new EventRegistry<Events>();
  readonly #modal = new LmModal({
    closable: false,
    footer: null,
    mask: true,
    maskClosable: false,
    width: '100vw',
    className: 'lmchart-cd_modal',
    classNames: { root: 'lmchart-cd_modal_root' },
  });
  #workbench?: Workbench;
  #isOpen = false;

  constructor(private readonly options: DesignerOptions) {}

  get isOpen(): boolean {
    return this.#isOpen;
  }

  on<Name extends keyof Events>(event: Name, listener: Events[Name]): this {
    this.#events.on(event, listener);
    return this;
  }

  show(): void {
    this.#isOpen = true;
    this.#modal.open();
  }

  /** Takes the widget to edit, in place of the last one. The host's record stays as it is. */
  echoData(edited: EditedWidget & Surroundings): void {
    this.#workbench?.destroy();
    this.#workbench = new Workbench(edited, this.options, {
      save: (chart) => this.#close(() => this.#events.trigger('saveData', chart)),
      leave: () => this.#close(() => this.#events.trigger('canel', edited.chartData.type)),
    });
    this.#modal.setContent(this.#workbench.el.el);
  }

  /** The host hears of it while the editor still covers what changes below. */
  #close(tell: () => void): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    tell();
    this.#modal.close();
    this.#workbench?.destroy();
    this.#workbench = undefined;
  }

  destroy(): void {
    this.#isOpen = false;
    this.#workbench?.destroy();
    this.#workbench = undefined;
    this.#modal.destroy();
  }
}
