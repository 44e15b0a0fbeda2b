/** Picks the text of the gallery's language. */
export type Say = (zh: string, en: string) => string;

interface Destroyable {
  destroy(): void;
}

export interface Sample {
  label: string;
  /** Builds one widget, or a few that belong together, into the holder. */
  build(holder: HTMLElement): Destroyable | Destroyable[];
  /** Takes the whole row. */
  wide?: boolean;
}

/** One file per section, listed in sections/index.ts. */
export interface Section {
  id: string;
  title: string;
  samples: Sample[];
}

export type SectionFactory = (say: Say) => Section;
