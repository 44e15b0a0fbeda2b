/*
 * Hosts the page settings form, which manages its own DOM element, inside React. One effect
 * creates the form for a board and appends it; another hands it the current configuration after
 * each render. useThemeOf is shared with other panels that host such elements and keeps their
 * colours in step with the client's theme.
 */
import { useEffect, useRef } from 'react';
import { themeManager } from '../../../../../charts/core/theme/ThemeManager';
import { createPageForm } from '../../../../designer/right/pageForm';
import { pageSettings, toolbarSettings } from '../../../../records/schema/dashboard';
import type { Board } from '../Board';
import { contextOf } from './context';

/** The settings of the whole page. Its theme has a panel of its own. */
export function PageSettings({ board }: { board: Board }) {
  const place = useRef<HTMLDivElement>(null);
  const part = useRef<ReturnType<typeof createPageForm>>(undefined);
  useEffect(() => {
    const { type } = board.options;
    const own = createPageForm(board, contextOf(board), (config) => [
      ...pageSettings(config, type).filter(({ key }) => key !== 'theme'),
      ...toolbarSettings(config),
    ]);
    own.update(board.config);
    place.current!.append(own.el);
    part.current = own;
    // Clearing the ref keeps the update below from reaching a destroyed form.
    return () => {
      own.destroy();
      part.current = undefined;
    };
  }, [board]);
  // Without a dependency list this runs after every render. The effect above depends on the board
  // alone, so a new config in the same board arrives through here.
  useEffect(() => part.current?.update(board.config));
  useThemeOf(place);
  return <div ref={place} className="yqt-adhoc-board-form" />;
}

/** Controls of the engines have the colours of the client. */
export function useThemeOf(place: React.RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const paint = () => themeManager.applyCSS(place.current);
    paint();
    return themeManager.onChange(paint);
  }, [place]);
}
