import './controls.css';
import { EventRegistry } from '../../widgets/base/events';

export interface ControlOptions<Value> {
  /** The setting that the control edits. */
  key: string;
  default?: Value;
}

interface ControlEvents<Change> {
  config_update: (change: Change) => void;
}

/**
 * What a property panel builds for one of its settings. Edits of the author are reported as "config_update"; the panel
 * brings the control up to date with `setValue`, which reports nothing.
 */
export abstract class PropertyControl<Value, Change = { key: string; value: Value }> extends EventRegistry<
  ControlEvents<Change>
> {
  abstract readonly el: HTMLElement;
  /** It takes a row of its own below its name. */
  readonly isWide: boolean = false;

  constructor(readonly option: ControlOptions<Value>) {
    super();
  }

  abstract getValue(): Value | undefined;

  abstract setValue(value: Value | undefined): void;

  abstract destroy(): void;
}
