import { registerOutline } from '../../../platform/drawing';

export type DrawableOutline = Parameters<typeof registerOutline>[1];

const EMPTY: DrawableOutline = { geoJson: { type: 'FeatureCollection', features: [] } };

const taken = new Set<string>();

/** The outline of one widget. It has a name of its own: copies of a dashboard have widgets with the same ids. */
export class DrawnOutline {
  /** By which the drawing library knows it. */
  readonly name: string;

  constructor(wanted: string) {
    let name = wanted;
    for (let copy = 2; taken.has(name); copy++) name = `${wanted}-${copy}`;
    taken.add(name);
    this.name = name;
  }

  set(outline: DrawableOutline): void {
    registerOutline(this.name, outline);
  }

  /** Leaves nothing behind: the library keeps every outline that it has ever been given. */
  release(): void {
    this.set(EMPTY);
    taken.delete(this.name);
  }
}
