import type { ComponentType } from 'react';
import type { PanelResource } from '../../../../agent';
import type { DataAssetTable, ParamValues, PreviewAnswer, SheetSource, SheetType } from '../../../../contracts/data';
import type { Say, TextKey } from '../../../../locales/texts';

export type Translate = Say<'pages/sheetEditor'>;

type Text = TextKey<'pages/sheetEditor'>;

/** The first rows of what the editor holds, whichever kind of source that is. */
export interface Preview {
  failure?: string;
  isLoading: boolean;
  answer?: PreviewAnswer;
  /**
   * Reads the rows because the user asks for them, or because of a choice: then of the draft with that choice. Gives
   * nothing when that fails, or when another request has come since.
   */
  run(draft?: object): Promise<PreviewAnswer | undefined>;
}

export interface SourcePanelProps<Draft> {
  draft: Draft;
  /** Changes the newest draft, also from work that began with an older one. */
  onChange(change: Partial<Draft> | ((draft: Draft) => Partial<Draft>)): void;
  /** Keeps what was read about the source, such as the names of its parts. */
  onLearn(part: Partial<Draft>): void;
  preview: Preview;
  isEditing: boolean;
}

/** The sheet that is being made, as the assistant is told of it. */
export interface EditedSheet {
  id?: DataAssetTable['id'];
  name: string;
  note: string;
}

/** The assistant that writes a source's code. */
export interface CodeAssistant<Draft> {
  target: 'sql' | 'excel_script' | 'composite_script';
  scope: string;
  language: 'sql' | 'python';
  title: Text;
  placeholder: Text;
  showUploadDict?: boolean;
  code(draft: Draft): string;
  withCode(draft: Draft, code: string): Partial<Draft>;
  /** What an undo brings back of an earlier draft. */
  restore(before: Draft): Partial<Draft>;
  resources(draft: Draft, sheet: EditedSheet): PanelResource[];
}

/** One kind of source. The editor knows none of them by name. */
export interface SourceKind<Draft extends object> {
  type: SheetType;
  /** A text of the page. */
  label: Text;
  initial(): Draft;
  /** A stored sheet, older forms included. */
  read(source: SheetSource): Draft;
  /** For the preview and for the record: the same. */
  write(draft: Draft): SheetSource;
  /** The key of the text that stops a preview. `isAsked`: the user runs it. */
  missing(draft: Draft, isAsked: boolean): Text | undefined;
  /** A problem of the draft in words, found before anything is sent. */
  check?(draft: Draft, t: Translate): string | undefined;
  /** What follows from the draft, put right before a preview. */
  prepare?(draft: Draft): Partial<Draft>;
  trialValues?(draft: Draft): ParamValues;
  /** The key of the text after a preview that the user asked for. */
  done: Text;
  /** The words for a failure; without it the HTTP client tells it. */
  failure?(error: unknown, t: Translate): string;
  /** The old rows would be taken for an answer to the new question. */
  clearsFirst?: boolean;
  /** The server is told which columns the sheet has so far. */
  sendsColumns?: boolean;
  /** Further fields of the sheet's record. */
  fields?(draft: Draft, isNew: boolean): Partial<DataAssetTable>;
  /** For a draft that makes several sheets at once, in place of the one. */
  batch?: {
    isOn(draft: Draft): boolean;
    /** Throws what stops them, in words. */
    records(draft: Draft, t: Translate): object[];
  };
  assistant?: CodeAssistant<Draft>;
  Panel: ComponentType<SourcePanelProps<Draft>>;
}

/** Of this kind and with this draft: what belongs together is only known inside. */
export type AnySource = SourceKind<object>;
export const defineSource = <Draft extends object>(kind: SourceKind<Draft>): AnySource => kind as unknown as AnySource;
