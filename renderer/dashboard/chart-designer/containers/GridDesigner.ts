/*
 * Joins the chart workbench with a canvas for the grid's cell. Both work on one session: the
 * workbench tells the cell canvas of changes and redraws through two callbacks, and the cell
 * writes into the same chart. What is saved is that chart, wrapped in the container's record.
 */
import type { DesignerOptions, EditedContainer, SavedContainer } from '../../../contracts/designer';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { DesignerFrame, type Exits, type Workspace } from '../frame/DesignerFrame';
import { Workbench } from '../Workbench';
import { CellCanvas } from './CellCanvas';

/** The editor of a grid: how its cells come about, and what stands in each of them. */
export class GridDesigner extends DesignerFrame<EditedContainer, SavedContainer, ChartOptionV2> {
  protected create(edited: EditedContainer, exits: Exits<SavedContainer>): Workspace<ChartOptionV2> {
    return new GridWorkbench(edited, this.options, {
      // Cell contents live in the chart's own config, so children and items go back as they came.
      save: (chart) => exits.save({ chart, children: edited.children, items: edited.items }),
      leave: exits.leave,
    });
  }
}

class GridWorkbench extends Workbench {
  readonly #cell: CellCanvas;

  constructor(edited: EditedContainer, options: DesignerOptions, exits: Exits<ChartOptionV2>) {
    super(edited, options, exits);
    this.#cell = new CellCanvas(this.session, options);
    this.chartColumn.el.before(this.#cell.palette.el.el);
    this.chartColumn.child(this.#cell.el);
    this.changed = () => this.#cell.update();
    this.redrawn = () => this.#cell.refresh();
  }

  override get draft(): ChartOptionV2 | undefined {
    // The cell's draft is built on the session's chart, so it already holds the edits made to the
    // grid itself.
    return this.#cell.draft ?? super.draft;
  }

  override destroy(): void {
    this.#cell.destroy();
    super.destroy();
  }
}
