import type { EditedWidget } from '../../contracts/designer';
import type { ChartOptionV2 } from '../../contracts/widget';
import type { Surroundings } from './binding/Session';
import { DesignerFrame, type Exits } from './frame/DesignerFrame';
import { Workbench } from './Workbench';

/** The editor of one widget: its fields, its settings, and how it looks with them. */
export class ControlDesigner extends DesignerFrame<EditedWidget & Surroundings, ChartOptionV2> {
  protected create(edited: EditedWidget & Surroundings, exits: Exits<ChartOptionV2>): Workbench {
    return new Workbench(edited, this.options, exits);
  }
}
