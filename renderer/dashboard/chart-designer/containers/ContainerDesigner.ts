import type { EditedContainer, SavedContainer } from '../../../contracts/designer';
import { DesignerFrame, type Exits, type Workspace } from '../frame/DesignerFrame';
import { ContainerWorkbench } from './ContainerWorkbench';

/** The editor of tabs and panels: what lies in them, and their own settings. */
export class ContainerDesigner extends DesignerFrame<EditedContainer, SavedContainer> {
  protected create(edited: EditedContainer, exits: Exits<SavedContainer>): Workspace<SavedContainer> {
    return new ContainerWorkbench(edited, this.options, exits);
  }
}
