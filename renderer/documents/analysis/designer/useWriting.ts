/*
 * Runs a ProseMirror document inside React and keeps in state what the page around it shows. Edits
 * go from onStep to Commits, which later hands the written markup to onCommit; markup from the
 * owner comes in through read. The editor is created once per place element and outlives many
 * renders, so its callbacks reach the current options through a ref. Pending text is flushed
 * before undo, redo and events outside the editor.
 */
import isEqual from 'lodash/isEqual';
import { type Command, NodeSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { DocumentSurface, type SurfaceContext } from '../DocumentSurface';
import { isDocumentEmpty, writeAhead } from '../markup';
import { Commits } from './Commits';
import { editingPlugins, editingProps } from './editing';
import { areStoringPictures, storeInlinePictures, takeFiles } from './files';
import { type Looks, looksOf } from './looks';
import { tableToolsFor } from './menus/TableBar';
import { type Heading, headingsOf } from './Outline';
import { followPointer } from './pointer';
import { readResource } from './resource';

/** What has buttons of its own now: a field or a component with the element that shows it, or the table around the cursor. */
export type Chosen =
  | { kind: 'field' | 'component'; position: number; attrs: Record<string, unknown>; element: Element }
  | { kind: 'table'; tools: string };

/** What the page around the text shows of it. */
export interface Shown {
  looks: Looks;
  chosen?: Chosen;
  isEmpty: boolean;
}

interface WritingOptions {
  markup: string;
  /**
   * Used once, when the surface opens; a later change doesn't reach the open surface.
   */
  context: SurfaceContext;
  onCommit(markup: string): void;
  onUndo(): void;
  onRedo(): void;
  /** Hands on at once what is being typed. */
  finishing: RefObject<(() => void) | undefined>;
}

/**
 * A selected field or component comes before the table it may stand in. Any other selection,
 * including another kind of node, falls through to the table tools.
 */
function chosenIn(view: EditorView): Chosen | undefined {
  const { selection } = view.state;
  if (selection instanceof NodeSelection) {
    const { type, attrs } = selection.node;
    const element = view.nodeDOM(selection.from) as Element;
    if (type.name === 'field' || type.name === 'component') {
      return { kind: type.name, position: selection.from, attrs, element };
    }
  }
  const tools = tableToolsFor(view.state);
  return tools ? { kind: 'table', tools } : undefined;
}

const shownOf = (view: EditorView): Shown => ({
  looks: looksOf(view.state),
  chosen: chosenIn(view),
  isEmpty: isDocumentEmpty(view.state.doc),
});

/**
 * A document that somebody writes. What is written is told when the writer pauses, and before anything else happens: a
 * save, a step back, another page.
 */
export function useWriting(place: RefObject<HTMLDivElement | null>, options: WritingOptions) {
  const latest = useRef(options);
  // Refreshed after each render, so that callbacks made when the surface opened call today's
  // onCommit and not that of the first render.
  useLayoutEffect(() => {
    latest.current = options;
  });
  const surface = useRef<DocumentSurface>(undefined);
  const [shown, setShown] = useState<Shown>();
  const [headings, setHeadings] = useState<readonly Heading[]>([]);

  useEffect(() => {
    const tell = () => setHeadings((last) => keep(last, headingsOf(opened.view.state.doc)));
    // Headings are gathered again with each commit, which spares a walk through the document for
    // each letter.
    const commits = new Commits(() => {
      tell();
      latest.current.onCommit(opened.write());
    }, areStoringPictures);
    // flushSync makes React apply the resulting state before the current event goes on, so a
    // handler that runs next, such as one that saves, finds the new markup.
    const flush = () => commits.isWaiting && flushSync(() => commits.flush());
    // Pending text is committed first; otherwise the owner would step from a state that lacks the
    // last words typed.
    const step = (run: 'onUndo' | 'onRedo') => () => {
      flush();
      latest.current[run]();
    };
    const editing = {
      undo: step('onUndo'),
      redo: step('onRedo'),
      readResource,
      takeFiles: (files: readonly File[]) => void takeFiles(opened.view, files),
    };
    const { markup, context, finishing } = latest.current;
    // One function per surface, so that the cleanup can tell whether finishing still belongs to
    // this document or was taken over by another.
    const finish = () => commits.flush();
    const opened: DocumentSurface = new DocumentSurface(place.current!, {
      ...context,
      markup,
      plugins: editingPlugins(editing),
      props: editingProps(editing),
      // Moving the cursor updates what is shown and stops there; an edit also schedules a commit.
      onStep(step, isEdit) {
        setShown((last) => keep(last, shownOf(opened.view)));
        if (!isEdit) return;
        // ProseMirror sets uiEvent for paste, drop and cut, and pasted or dropped content may
        // bring pictures inline.
        if (step.getMeta('uiEvent')) storeInlinePictures(opened.view);
        commits.schedule();
        finishing.current = finish; // several documents may be open
      },
    });
    surface.current = opened;
    followPointer(opened);
    setShown(shownOf(opened.view));
    tell();
    const stopWriting = writeAhead(opened.view.state.doc);

    // Plain typing inside the text doesn't flush, or each letter would commit. Keys with Ctrl or
    // Meta do, because a shortcut may save or leave.
    const flushFor = (event: Event) => {
      const isOutside = !opened.view.dom.contains(event.target as Node);
      if (isOutside || (event instanceof KeyboardEvent && (event.ctrlKey || event.metaKey))) flush();
    };
    const moments = ['pointerdown', 'keydown', 'beforeunload'] as const;
    // Capturing at the window comes before the handlers of the elements below, so the text is
    // committed by the time they run, even if they stop the event.
    for (const moment of moments) window.addEventListener(moment, flushFor, { capture: true });
    // The order counts: the last flush still reads the document through opened, so the surface is
    // destroyed after it.
    return () => {
      for (const moment of moments) window.removeEventListener(moment, flushFor, { capture: true });
      stopWriting();
      if (finishing.current === finish) finishing.current = undefined;
      commits.flush();
      surface.current = undefined;
      opened.destroy();
    };
  }, [place]);

  // A step back, or what somebody else made of the page.
  const { markup } = options;
  // Effects run in the order they are written, so on the first run the surface above is open
  // already.
  useEffect(() => {
    surface.current?.read(markup);
    setHeadings((last) => (surface.current ? keep(last, headingsOf(surface.current.view.state.doc)) : last));
  }, [markup]);

  // Needs an open surface. The empty dependency list keeps the function the same across renders,
  // and the focus goes back to the text after a tool has taken it.
  const run = useCallback((command: Command) => {
    const { view } = surface.current!;
    command(view.state, view.dispatch, view);
    view.focus();
  }, []);
  const insertFiles = useCallback((files: readonly File[]) => void takeFiles(surface.current!.view, files), []);
  return { surface, shown, headings, run, insertFiles };
}

/** The same record for the same content: the page draws nothing then. */
const keep = <Value>(last: Value, next: Value): Value => (isEqual(last, next) ? last : next);
