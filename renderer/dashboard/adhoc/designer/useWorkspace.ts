import isEqual from 'lodash/isEqual';
import { useCallback, useEffect, useEffectEvent, useMemo, useReducer, useRef, useState } from 'react';
import type { AdHocDataSet, AdHocPage, AdHocSetting } from '../../../contracts/workspace';
import { History } from '../../../kernel/history';
import { dataSetsOf } from '../workspace/dataSets';
import { type Joined, joinAnalyses } from '../workspace/join';
import { followPages } from '../workspace/setting';

export type Workspace = AdHocSetting['workspace'];

interface Work {
  workspace: Workspace;
  dataConfig: AdHocDataSet[];
}

/** Another page on the screen is no change. Edits share what they leave alone, so that this costs next to nothing. */
const isSameWork = (one: Work, other: Work): boolean =>
  isEqual(one.workspace.pages, other.workspace.pages) && isEqual(one.dataConfig, other.dataConfig);

/**
 * An analysis while it is designed: its pages with the steps back, its data sets, and whether something is unsaved. `begun`
 * is what its author had done so far.
 */
export function useWorkspace(first: AdHocSetting, begun = first) {
  const history = useRef<History<Workspace>>(undefined);
  if (!history.current) {
    history.current = new History(first.workspace);
    history.current.push(begun.workspace);
  }
  const steps = history.current;
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [dataConfig, setDataConfig] = useState(() => dataSetsOf(begun));
  const [saved, setSaved] = useState<Work>(() => ({ workspace: first.workspace, dataConfig: dataSetsOf(first) }));
  /** With the fields that were read. */
  const dataSets = useRef<AdHocDataSet[] | null>(null);

  const workspace = steps.state;
  const follow = useCallback((next: Workspace): Workspace => {
    const pages = followPages(next.pages, dataSets.current);
    return pages === next.pages ? next : { ...next, pages };
  }, []);

  /** Every change of an author is a step back; those with the same key join while they follow each other. */
  const update = useCallback(
    (change: (workspace: Workspace) => Workspace, key?: string, joins?: 'always') => {
      const next = change(steps.state);
      if (next === steps.state) return;
      steps.push(follow(next), key, joins);
      redraw();
    },
    [steps, follow],
  );

  const select = useCallback(
    (activePageId: string) => {
      if (steps.state.activePageId === activePageId) return;
      steps.replace({ ...steps.state, activePageId });
      redraw();
    },
    [steps],
  );

  const step = useCallback(
    (run: 'undo' | 'redo') => {
      steps.replace(follow(steps[run]()));
      redraw();
    },
    [steps, follow],
  );

  /** What pages show of the data sets follows these, and nobody has changed anything. */
  const learnDataSets = useCallback(
    (known: AdHocDataSet[]) => {
      dataSets.current = known;
      const next = follow(steps.state);
      if (next === steps.state) return;
      const before = steps.state.pages;
      setSaved((last) => (isEqual(last.workspace.pages, before) ? { ...last, workspace: next } : last));
      steps.replace(next);
      redraw();
    },
    [steps, follow],
  );

  const settingOf = useCallback(
    ({ workspace, dataConfig }: Work): AdHocSetting => ({ ...first, workspace, data: { ...first.data, dataConfig } }),
    [first],
  );
  const setting = useMemo(() => settingOf({ workspace, dataConfig }), [settingOf, workspace, dataConfig]);
  const work = useMemo(() => ({ workspace, dataConfig }), [workspace, dataConfig]);
  const isChanged = useMemo(() => !isSameWork(work, saved), [work, saved]);
  return {
    ...{ workspace, setting, dataConfig, setDataConfig, update, select, learnDataSets, isChanged },
    canUndo: steps.canUndo,
    canRedo: steps.canRedo,
    undo: useCallback(() => step('undo'), [step]),
    redo: useCallback(() => step('redo'), [step]),
    /** What the server has, as its author last saw it. */
    saved: useMemo(() => settingOf(saved), [settingOf, saved]),
    /** The analysis with what a colleague has done. */
    joined: useCallback(
      (own: AdHocSetting, theirs: Joined): AdHocSetting => {
        const pages = theirs.pages(own.workspace.pages);
        return settingOf({
          workspace: follow({ ...own.workspace, pages }),
          dataConfig: theirs.dataSets(dataSetsOf(own)),
        });
      },
      [follow, settingOf],
    ),
    /**
     * Takes in what the server has since it got `sent`, into all steps. Gives false where its author has gone on with the
     * same since: then the next save asks.
     */
    join: useCallback(
      (sent: AdHocSetting, latest: AdHocSetting): boolean => {
        const own = settingOf({ workspace: steps.state, dataConfig: dataSetsOf(sent) });
        const joined = joinAnalyses({ before: sent, own, known: sent, latest });
        if (joined.clashes.length > 0) return false;
        steps.amend((state) => {
          const pages = joined.pages(state.pages);
          const isThere = pages.some(({ id }) => id === state.activePageId);
          return follow({ ...state, pages, activePageId: isThere ? state.activePageId : (pages[0]?.id ?? '') });
        });
        setDataConfig(joined.dataSets);
        return true;
      },
      [steps, follow, settingOf],
    ),
    /** This setting is what the server has. */
    markSaved: useCallback(
      (stored: AdHocSetting) => setSaved({ workspace: stored.workspace, dataConfig: dataSetsOf(stored) }),
      [],
    ),
  };
}

/** The configuration of one page, in place of the one that it had. */
export const withConfig = (workspace: Workspace, pageId: string, config: AdHocPage['config']): Workspace => ({
  ...workspace,
  pages: workspace.pages.map((page) => (page.id === pageId ? ({ ...page, config } as AdHocPage) : page)),
});

/** Runs when the data sets have other fields. */
export function useFollowing(dataSets: AdHocDataSet[], isLoading: boolean, learn: (dataSets: AdHocDataSet[]) => void) {
  const tell = useEffectEvent(learn);
  useEffect(() => {
    if (!isLoading) tell(dataSets);
  }, [dataSets, isLoading]);
}
