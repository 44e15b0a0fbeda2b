import isEqual from 'lodash/isEqual';
import { useCallback, useEffect, useEffectEvent, useMemo, useReducer, useRef, useState } from 'react';
import type { AdHocDataSet, AdHocPage, AdHocSetting } from '../../../contracts/workspace';
import { History } from '../../../kernel/history';
import { dataSetsOf } from '../workspace/dataSets';
import { type Joined, joinAnalyses } from '../workspace/join';
import { getNextVisiblePageId } from '../workspace/pages';
import { followPages } from '../workspace/setting';

export type Workspace = AdHocSetting['workspace'];

interface Work {
  workspace: Workspace;
  dataConfig: AdHocDataSet[];
}

const workOf = (setting: AdHocSetting): Work => ({ workspace: setting.workspace, dataConfig: dataSetsOf(setting) });

/** Another page on the screen is no change. Edits share what they leave alone, so that this costs next to nothing. */
const isSameWork = (one: Work, other: Work): boolean =>
  isEqual(one.workspace.pages, other.workspace.pages) && isEqual(one.dataConfig, other.dataConfig);

/**
 * An analysis while it is designed: its pages and data sets with the steps back, and whether something is unsaved. `begun`
 * is what its author had done so far.
 */
export function useWorkspace(first: AdHocSetting, begun = first) {
  const [steps] = useState(() => {
    const history = new History(workOf(first));
    if (begun !== first) history.push(workOf(begun));
    return history;
  });
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [saved, setSaved] = useState(() => workOf(first));
  /** With the fields that were read. */
  const dataSets = useRef<AdHocDataSet[] | null>(null);

  const work = steps.state;
  const { workspace, dataConfig } = work;
  const follow = useCallback((next: Workspace): Workspace => {
    const pages = followPages(next.pages, dataSets.current);
    return pages === next.pages ? next : { ...next, pages };
  }, []);
  const followAll = useCallback(
    (next: Work): Work => {
      const followed = follow(next.workspace);
      return followed === next.workspace ? next : { ...next, workspace: followed };
    },
    [follow],
  );

  /** Every change of an author is a step back; those with the same key join while they follow each other. */
  const update = useCallback(
    (change: (workspace: Workspace) => Workspace, key?: string, joins?: 'always') => {
      const next = change(steps.state.workspace);
      if (next === steps.state.workspace) return;
      steps.push({ ...steps.state, workspace: follow(next) }, key, joins);
      redraw();
    },
    [steps, follow],
  );

  const setDataSets = useCallback(
    (next: AdHocDataSet[]) => {
      if (isEqual(next, steps.state.dataConfig)) return;
      steps.push({ ...steps.state, dataConfig: next });
      redraw();
    },
    [steps],
  );

  const select = useCallback(
    (activePageId: string) => {
      const { workspace: current } = steps.state;
      if (current.activePageId === activePageId) return;
      steps.replace({ ...steps.state, workspace: { ...current, activePageId } });
      redraw();
    },
    [steps],
  );

  const step = useCallback(
    (run: 'undo' | 'redo') => {
      steps.replace(followAll(steps[run]()));
      redraw();
    },
    [steps, followAll],
  );

  /** What pages show of the data sets follows these, and nobody has changed anything. */
  const learnDataSets = useCallback(
    (known: AdHocDataSet[]) => {
      dataSets.current = known;
      const next = followAll(steps.state);
      if (next === steps.state) return;
      const before = steps.state.workspace.pages;
      setSaved((last) => (isEqual(last.workspace.pages, before) ? { ...last, workspace: next.workspace } : last));
      steps.replace(next);
      redraw();
    },
    [steps, followAll],
  );

  const settingOf = useCallback(
    ({ workspace, dataConfig }: Work): AdHocSetting => ({ ...first, workspace, data: { ...first.data, dataConfig } }),
    [first],
  );
  const setting = useMemo(() => settingOf(work), [settingOf, work]);
  const isChanged = useMemo(() => !isSameWork(work, saved), [work, saved]);
  return {
    ...{ workspace, setting, dataConfig, setDataSets, update, select, learnDataSets, isChanged },
    canUndo: steps.canUndo,
    canRedo: steps.canRedo,
    undo: useCallback(() => step('undo'), [step]),
    redo: useCallback(() => step('redo'), [step]),
    /** What the server hasn't got, also what was done a moment ago. */
    unsaved: useCallback(
      (): AdHocSetting | undefined => (isSameWork(steps.state, saved) ? undefined : settingOf(steps.state)),
      [steps, saved, settingOf],
    ),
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
        const own = settingOf(steps.state);
        const joined = joinAnalyses({ before: sent, own, known: sent, latest });
        if (joined.clashes.length > 0) return false;
        steps.amend((state) => {
          const pages = joined.pages(state.workspace.pages);
          const { activePageId } = state.workspace;
          const isThere = pages.some(({ id }) => id === activePageId);
          const shown = isThere ? activePageId : (getNextVisiblePageId(pages, activePageId) ?? '');
          const joinedWorkspace = follow({ ...state.workspace, pages, activePageId: shown });
          return { workspace: joinedWorkspace, dataConfig: joined.dataSets(state.dataConfig) };
        });
        return true;
      },
      [steps, follow, settingOf],
    ),
    /** This setting is what the server has. */
    markSaved: useCallback((stored: AdHocSetting) => setSaved(workOf(stored)), []),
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
