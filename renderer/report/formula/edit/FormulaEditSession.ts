import type { Direction, EditedCell } from '../../grid/contracts';
import type { FormulaDiagnostic } from './diagnose';
import type { Span } from './scanFormula';

export type FormulaSource = 'cell-editor' | 'formula-bar' | 'expanded-bar';

/** The formula that is being written, as its editors see it. */
export interface FormulaEditSnapshot {
  status: 'idle' | 'editing';
  draftText: string;
  originalText: string;
  selection: Span;
  /** An input method puts a word together. */
  composing: boolean;
  /** The draft differs from what was there before. */
  dirty: boolean;
  diagnostics: FormulaDiagnostic[];
  cell: EditedCell | undefined;
  source: FormulaSource;
}

interface Callbacks {
  onCommit(value: string, context: { snapshot: FormulaEditSnapshot; move?: Direction }): void;
  /** Hears the text that was there before. */
  onCancel(value: string): void;
}

interface Beginning {
  cell: EditedCell | undefined;
  text: string;
  originalText?: string;
  source: FormulaSource;
  selection?: Span;
}

const IDLE: FormulaEditSnapshot = {
  status: 'idle',
  draftText: '',
  originalText: '',
  selection: { start: 0, end: 0 },
  composing: false,
  dirty: false,
  diagnostics: [],
  cell: undefined,
  source: 'cell-editor',
};

/** One edit of a formula. Its draft may move from one editor to another. */
export class FormulaEditSession {
  #snapshot = IDLE;
  readonly #listeners = new Set<(snapshot: FormulaEditSnapshot) => void>();

  constructor(private readonly callbacks: Callbacks) {}

  getSnapshot(): FormulaEditSnapshot {
    return this.#snapshot;
  }

  get isActive(): boolean {
    return this.#snapshot.status !== 'idle';
  }

  /** Hears of every change; returns the function that ends it. */
  subscribe(listener: (snapshot: FormulaEditSnapshot) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  #change(changes: Partial<FormulaEditSnapshot>): void {
    const next = { ...this.#snapshot, ...changes };
    this.#snapshot = { ...next, dirty: next.draftText !== next.originalText };
    for (const listener of [...this.#listeners]) listener(this.#snapshot);
  }

  begin({ cell, text, originalText = text, source, selection }: Beginning): void {
    const end = { start: text.length, end: text.length };
    const { composing } = this.#snapshot;
    this.#change({
      ...IDLE,
      composing,
      status: 'editing',
      cell,
      draftText: text,
      originalText,
      source,
      selection: selection ?? end,
    });
  }

  updateDraft(draftText: string, selection = this.#snapshot.selection, source = this.#snapshot.source): void {
    if (this.isActive) this.#change({ draftText, selection, source });
  }

  setDiagnostics(diagnostics: FormulaDiagnostic[]): void {
    if (this.isActive) this.#change({ diagnostics });
  }

  setCompositionState(composing: boolean): void {
    this.#change({ composing });
  }

  /** Hands the draft to its cell, however wrong it is. Only a word half typed, or a sheet that has gone, keep it here. */
  commit(move?: Direction): boolean {
    const snapshot = this.#snapshot;
    if (!this.isActive) return true;
    if (snapshot.composing || isGone(snapshot.cell)) return false;
    this.#change(IDLE);
    this.callbacks.onCommit(snapshot.draftText, { snapshot, move });
    return true;
  }

  /** Leaves the cell as it was. */
  cancel(): void {
    const { originalText } = this.#snapshot;
    if (!this.isActive) return;
    this.#change(IDLE);
    this.callbacks.onCancel(originalText);
  }

  /** Gives the draft away, to another editor. */
  release(): FormulaEditSnapshot | undefined {
    const snapshot = this.#snapshot;
    if (!this.isActive) return undefined;
    this.#change(IDLE);
    return snapshot;
  }
}

function isGone(cell: EditedCell | undefined): boolean {
  const workbook = cell?.dataProxy?.spreadsheet;
  return workbook !== undefined && !workbook.datas.includes(cell!.dataProxy);
}
