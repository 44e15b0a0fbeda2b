import '../layout.css';
import type { DesignerOptions, EditedWidget, WidgetEditor } from '../../../contracts/designer';
import { EventRegistry } from '../../../widgets/base/events';
import type { ElementWrapper } from '../../../widgets/base/h';
import { LmModal } from '../../../widgets/modal/LmModal';
import { t } from '../../designer-panels/toolkit';

/** All panels around one edited record. They end with it. */
export interface Workspace<Draft> {
  readonly el: ElementWrapper;
  /** What is done so far, also in an editor over this one; nothing when that changes nothing. */
  readonly draft: Draft | undefined;
  destroy(): void;
}

/** The two ways out of an editor. */
export interface Exits<Saved> {
  save(saved: Saved): void;
  leave(): void;
}

/** An editor that covers the window. It may be shown again and again. */
export abstract class DesignerFrame<Edited extends EditedWidget, Saved, Draft = Saved>
  implements WidgetEditor<Edited, Saved>
{
  readonly #events = new EventRegistry();
  readonly #modal = new LmModal({
    closable: false,
    footer: null,
    mask: true,
    maskClosable: false,
    width: '100vw',
    className: 'lmchart-cd_modal',
    classNames: { root: 'lmchart-cd_modal_root' },
  });
  #workspace?: Workspace<Draft>;
  #isOpen = false;

  constructor(protected readonly options: DesignerOptions) {}

  protected abstract create(edited: Edited, exits: Exits<Saved>): Workspace<Draft>;

  get isOpen(): boolean {
    return this.#isOpen;
  }

  on(event: 'saveData', listener: (saved: Saved) => void): this;
  on(event: 'canel', listener: (type: string) => void): this;
  on(event: string, listener: (value: never) => void): this {
    this.#events.on(event, listener);
    return this;
  }

  show(): void {
    this.#isOpen = true;
    this.#modal.open();
  }

  /** Takes what is to be edited, in place of the last one. The host's record stays as it is. */
  echoData(edited: Edited): void {
    this.#workspace?.destroy();
    this.#workspace = this.create(edited, {
      save: (saved) => this.#close('saveData', saved),
      leave: () => this.#close('canel', edited.chartData.type),
    });
    this.#modal.setContent(this.#workspace.el.el);
    this.#workspace.el.el.closest('[role=dialog]')!.ariaLabel = t('bianji'); // it has no title
  }

  /** What is done so far and not saved, in case the window ends. */
  get draft(): Draft | undefined {
    return this.#isOpen ? this.#workspace?.draft : undefined;
  }

  /** The host hears of it while the editor still covers what changes below. */
  #close(event: string, value: unknown): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    this.#events.trigger(event, value as never);
    this.#modal.close();
    this.#workspace?.destroy();
    this.#workspace = undefined;
  }

  destroy(): void {
    this.#isOpen = false;
    this.#workspace?.destroy();
    this.#workspace = undefined;
    this.#modal.destroy();
  }
}
