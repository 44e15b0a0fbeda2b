import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EditorUpdate } from '../../../agent';
import type { DataAssetTable, PreviewAnswer, PreviewRequest, SheetSource } from '../../../contracts/data';
import type { Others } from '../../../contracts/sheet';
import { othersOf, withOthers } from '../../../kernel/others';
import { recordOf } from '../../../kernel/records';
import { getDataAssetTableData } from '../../../services/datasheet';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { type AppliedUpdate, type RecordedCode, refusalOf } from './assistant';
import { sourceKinds } from './sources';
import type { AnySource, Preview } from './sources/kind';

const PREVIEW_ROWS = 100;

interface Previewed {
  answer?: PreviewAnswer;
  /** The source, as text, whose rows these are. */
  madeFor?: string;
  /** Why the last run failed. It stays until the next one, for whoever mends the source by it. */
  failure?: string;
}

type DraftChange = object | ((draft: object) => object);

interface RunOptions {
  draft?: object;
  /** The user runs the source, and hears that it went well. Saves and changed choices read the rows by themselves. */
  isAsked?: boolean;
}

/** The source of a sheet while it is being made: its settings, its first rows, and the assistant's work on it. */
export function useSourceEditor(editData: DataAssetTable | undefined) {
  const { t } = useTranslation('pages/sheetEditor');
  const message = useMessage();
  const [kind, setKind] = useState<AnySource>(
    () => sourceKinds.find(({ type }) => type === editData?.type) ?? sourceKinds[0]!,
  );
  const [draft, setDraft] = useState(() =>
    editData?.source_config ? kind.read(editData.source_config) : kind.initial(),
  );
  const [others] = useState(() => othersIn(kind, editData?.source_config));
  const [preview, setPreview] = useState<Previewed>({});
  const [isLoading, setLoading] = useState(false);
  const [isChanged, setChanged] = useState(false);
  const [applied, setApplied] = useState<AppliedUpdate>();
  const [isStreaming, setStreaming] = useState(false);
  const recorded = useRef<RecordedCode>(undefined);
  /** The newest of all, for whoever comes back from a wait. */
  const now = useRef({ kind, draft, preview });
  const write = (source: AnySource, current: object): SheetSource =>
    withOthers(source.write(current), source.type === editData?.type ? others : undefined);
  now.current = { kind, draft, preview };
  const turn = useRef(0);
  /** What was typed for the other kinds: whoever has only had a look at another one finds it again. */
  const drafts = useRef(new Map<AnySource, object>());
  /** The source as it was stored. */
  const [stored] = useState(() => editData && sourceText());
  useEffect(
    () => () => {
      turn.current += 1; // the editor is closed: answers on their way are for nobody
    },
    [],
  );

  function change(part: DraftChange, { isOwn = true, of = now.current.kind } = {}): void {
    const edit = (current: object) => ({ ...current, ...(typeof part === 'function' ? part(current) : part) });
    // An upload may end after its user has gone on to another kind.
    if (of !== now.current.kind) return void drafts.current.set(of, edit(drafts.current.get(of) ?? of.initial()));
    now.current.draft = edit(now.current.draft);
    setDraft(edit);
    if (isOwn) setChanged(true);
  }

  function show(next: Previewed): void {
    now.current.preview = next;
    setPreview(next);
  }

  function chooseKind(next: AnySource): void {
    turn.current += 1;
    drafts.current.set(now.current.kind, now.current.draft);
    setKind(next);
    setDraft(drafts.current.get(next) ?? next.initial());
    show({});
    setLoading(false);
    setApplied(undefined);
    recorded.current = undefined;
  }

  /** With a source as it was when the login ended. */
  function goOn({ type, source_config }: Partial<DataAssetTable>): void {
    const before = sourceKinds.find((one) => one.type === type);
    if (!before) return;
    if (before !== now.current.kind) chooseKind(before);
    now.current.kind = before;
    if (source_config) change(before.read(source_config));
  }

  /** The first rows of what the editor holds. An older answer never takes the place of a newer one. */
  async function run({ draft: given, isAsked = true }: RunOptions = {}): Promise<PreviewAnswer | undefined> {
    const { kind: source } = now.current;
    const first = given ?? now.current.draft;
    const problem = source.missing(first, isAsked);
    if (problem) return void message.warning(t(problem));
    const wrong = source.check?.(first, t);
    if (wrong) return void message.error(wrong);
    const prepared = source.prepare?.(first);
    // Rows can be looked at without changing anything.
    if (prepared && JSON.stringify({ ...first, ...prepared }) !== JSON.stringify(first)) change(prepared);
    if (isAsked) setApplied(undefined);
    turn.current += 1;
    const own = turn.current;
    show(source.clearsFirst ? {} : { ...now.current.preview, failure: undefined });
    setLoading(true);
    try {
      const asked = write(source, { ...first, ...prepared });
      const answer = await getDataAssetTableData(requestOf(source, asked, first), {
        skipErrorMessage: Boolean(source.failure),
      });
      if (own !== turn.current) return undefined;
      const { columns, data } = now.current.preview.answer ?? {};
      const shown = { ...answer, columns: answer.columns ?? columns, data: answer.data ?? data };
      show({ answer: shown, madeFor: JSON.stringify(asked) });
      if (isAsked) message.success(t(source.done));
      return shown;
    } catch (error) {
      if (own !== turn.current) return undefined;
      if (source.failure) show({ ...now.current.preview, failure: source.failure(error, (key) => t(key)) });
      else console.error(error); // the HTTP client has told the user
      return undefined;
    } finally {
      if (own === turn.current) setLoading(false);
    }
  }

  function requestOf(source: AnySource, asked: ReturnType<AnySource['write']>, values: object): PreviewRequest {
    const columns = source.sendsColumns ? now.current.preview.answer?.columns : undefined;
    const runtime_params = source.trialValues?.(values);
    return {
      ...asked,
      ...(columns?.length && { columns }),
      ...(runtime_params && { runtime_params }),
      ...(editData && { data_sheet: editData.id }),
      preview_rows: PREVIEW_ROWS,
    } as PreviewRequest;
  }

  /** The source as it would be sent; nothing for one that can't be. */
  function sourceText(): string | undefined {
    const { kind: source, draft: current } = now.current;
    try {
      return JSON.stringify(write(source, { ...current, ...source.prepare?.(current) }));
    } catch {
      return undefined;
    }
  }

  const codeOf = () => now.current.kind.assistant?.code(now.current.draft) ?? '';

  function takeUpdate({ target, code, preview: table }: EditorUpdate): void {
    const { assistant } = now.current.kind;
    const refusal = refusalOf({ target, code }, assistant, codeOf(), recorded.current);
    if (refusal || !assistant) return void message.warning(t(refusal ?? 'assistant.otherEditor'));
    setApplied({ target, code, draft: now.current.draft, ...now.current.preview });
    turn.current += 1; // rows of the code before it
    setLoading(false);
    change(assistant.withCode(now.current.draft, code));
    show({ answer: table as PreviewAnswer, madeFor: sourceText() });
    recorded.current = { target, code };
  }

  function undo(): void {
    const { assistant } = now.current.kind;
    if (!applied || !assistant || isStreaming) return;
    setApplied(undefined);
    if (codeOf() !== applied.code) return void message.warning(t('assistant.undoChanged'));
    change(assistant.restore(applied.draft));
    show({ answer: applied.answer, madeFor: applied.madeFor });
    recorded.current = { target: applied.target, code: codeOf() };
    message.success(t('assistant.undone'));
  }

  const shownPreview = useMemo(
    (): Preview => ({
      isLoading,
      answer: preview.answer,
      failure: preview.failure,
      run: async (given) =>
        kind === now.current.kind ? latestRun.current({ draft: given, isAsked: !given }) : undefined,
    }),
    [kind, isLoading, preview.answer, preview.failure],
  );
  const latestRun = useRef(run);
  latestRun.current = run;

  return {
    ...{ kind, chooseKind, goOn, draft, isChanged, preview: shownPreview },
    change: (part: DraftChange) => change(part, { of: kind }),
    /** Takes what was read about the source: nothing that the user would lose. */
    learn: (part: object) => change(part, { isOwn: false, of: kind }),
    /** Nobody has run or changed the source of a stored sheet. */
    isUntouched: () => stored !== undefined && !now.current.preview.answer && stored === sourceText(),
    /** The rows of exactly what is to be saved: read anew when the source has changed since, also while they were read. */
    async settledPreview(): Promise<PreviewAnswer | undefined> {
      while (!now.current.preview.answer || now.current.preview.madeFor !== sourceText()) {
        if (!(await run({ isAsked: false }))) return undefined;
      }
      return now.current.preview.answer;
    },
    current: () => now.current,
    /** The source as it is stored, with what a newer client has written there. */
    source: () => write(now.current.kind, now.current.draft),
    assistant: {
      codeOf,
      takeUpdate,
      undo,
      canUndo: applied !== undefined && !isStreaming,
      setStreaming(isOn: boolean) {
        setStreaming(isOn);
        const { assistant } = now.current.kind;
        if (isOn && assistant) recorded.current = { target: assistant.target, code: codeOf() };
      },
    },
  };
}

/** What a stored source says that its editor doesn't know. A request of the older form is written anew as a whole. */
function othersIn(kind: AnySource, stored: SheetSource | undefined): Others | undefined {
  if (!stored) return undefined;
  try {
    const { request_config, ...source } = stored as SheetSource & { request_config?: unknown };
    const isOlder = request_config !== undefined && !('request' in recordOf(request_config));
    return othersOf(isOlder ? source : stored, kind.write(kind.read(stored)));
  } catch {
    return undefined; // it can't be written yet: its author has to mend it first
  }
}
