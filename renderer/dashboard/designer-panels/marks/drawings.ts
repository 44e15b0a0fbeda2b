/** Icons of our own that authors can choose, as the drawings that records keep. */
const frame = (paths: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="24" height="24" fill="none" stroke="#53597B" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">${paths}</svg>`;

/**
 * Each value becomes the `d` of a single path in the 24 by 24 box, so separate strokes are joined
 * in one string, each begun by its own M. Nothing is filled, and a dot is a line of length 0.1
 * whose round caps make it visible, as the last part of `warning` does. The string lands inside a
 * double-quoted attribute and must contain no double quote.
 */
const PATHS = {
  home: 'M4 11 12 4l8 7M6 9.5V20h12V9.5',
  chart: 'M4 20h16M7 20v-7M12 20V6M17 20v-10',
  line: 'M4 20h16M5 15l4-5 4 3 6-8',
  pie: 'M12 4a8 8 0 1 0 8 8h-8ZM15 3.5a8 8 0 0 1 5.5 5.5H15Z',
  table: 'M4 5h16v14H4ZM4 10h16M4 14.5h16M10 5v14',
  map: 'M12 21c-5-6-6.5-8.5-6.5-11.5a6.5 6.5 0 0 1 13 0C18.5 12.5 17 15 12 21ZM12 7.5a2.2 2.2 0 1 0 0 4.4 2.2 2.2 0 0 0 0-4.4Z',
  user: 'M12 4a4 4 0 1 0 0 8 4 4 0 0 0 0-8ZM4.5 20c0-6 15-6 15 0Z',
  team: 'M9 5a3.3 3.3 0 1 0 0 6.6A3.3 3.3 0 0 0 9 5ZM2.5 19c0-5.5 13-5.5 13 0ZM16 5.5a3 3 0 0 1 0 5.8M18 14c2.2.6 3.5 2.2 3.5 5',
  calendar: 'M4 6h16v14H4ZM4 10.5h16M8 3.5V7M16 3.5V7',
  clock: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16ZM12 7.5V12l3.5 2',
  star: 'm12 4 2.4 5.2 5.6.7-4.1 3.9 1.1 5.6-5-2.8-5 2.8 1.1-5.6L4 9.9l5.6-.7Z',
  flag: 'M6 21V4M6 5h11l-2.5 4L17 13H6',
  bell: 'M6 16.5V11a6 6 0 0 1 12 0v5.5l1.5 1.5h-15ZM10 20.5h4',
  warning: 'M12 4.5 21 20H3ZM12 10v4.5M12 17.2v.1',
  check: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16ZM8.5 12l2.5 2.6 4.5-5',
  cross: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16ZM9 9l6 6M15 9l-6 6',
  up: 'M12 20V5M6 11l6-6 6 6',
  down: 'M12 4v15M6 13l6 6 6-6',
  money: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16ZM9 8l3 4 3-4M12 12v5M9.5 12.5h5M9.5 15h5',
  cart: 'M3 5h2.5l2.3 10h10.4L20 8H6.5M9 18.5a1 1 0 1 0 0 2 1 1 0 0 0 0-2ZM17 18.5a1 1 0 1 0 0 2 1 1 0 0 0 0-2Z',
  box: 'm12 3.5 8 4v9l-8 4-8-4v-9ZM4 7.5l8 4 8-4M12 11.5v9',
  truck:
    'M3 6h11v10H3ZM14 9.5h4l3 3.5v3h-7ZM7.5 16a1.8 1.8 0 1 0 0 3.6 1.8 1.8 0 0 0 0-3.6ZM17 16a1.8 1.8 0 1 0 0 3.6 1.8 1.8 0 0 0 0-3.6Z',
  factory: 'M4 20V9l5 3V9l5 3V5h5.5V20ZM8 16.5h.1M12 16.5h.1M16 16.5h.1',
  gear: 'M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6ZM12 3.5v3M12 17.5v3M3.5 12h3M17.5 12h3M6 6l2.1 2.1M15.9 15.9 18 18M18 6l-2.1 2.1M8.1 15.9 6 18',
};

/**
 * Keeps the order of PATHS, which is also the order of the buttons in the icon panel, where the
 * key serves as their title. Records save the markup and not the key: a path changed here reaches
 * new choices, while icons chosen before keep the drawing they were saved with.
 */
export const DRAWINGS: readonly { name: string; markup: string }[] = Object.entries(PATHS).map(([name, path]) => ({
  name,
  markup: frame(`<path d="${path}"/>`),
}));
