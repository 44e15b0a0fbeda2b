import { EventRegistry } from '../../widgets/base/events';

export interface ControlOptions<Value> {
  /** The setting that the control edits. */
  key: string;
  default?: Value;
}

interface ControlEvents<Change> {
  config_update: (change: Change) => void;
}

/** What a property panel builds for one of its settings. Edits are reported as "config_update". */
export abstract class PropertyControl<Value, Change = { key: string; value: Value }> extends EventRegistry<
  ControlEvents<Change>
> {
  abstract readonly el: HTMLElement;

  constructor(readonly option: ControlOptions<Value>) {
    super();
  }

  abstract destroy(): void;
}
