/** The pictures that the pages share. Each passes its properties on to the picture. */
import { line, svgIcon } from './frame';

// Nodes of resource trees, in colours of their own

export const SvgAssFolder = svgIcon(
  16,
  <>
    <path d="M1.5 4A1.5 1.5 0 0 1 3 2.5h3.1l1.6 1.7H13A1.5 1.5 0 0 1 14.5 5.7V7h-13z" fill="#E9A82A" />
    <rect x="1.5" y="5.5" width="13" height="8" rx="1.5" fill="#FBC94F" />
  </>,
);

/**
 * Three bars stand on y 11 and rise to 8.2, 5 and 6.8.
 */
export const SvgAssReport = svgIcon(
  16,
  <>
    <rect x="1.5" y="2" width="13" height="12" rx="2" fill="#4C8DF6" />
    <path d="M4.7 11V8.2M8 11V5M11.3 11V6.8" stroke="#fff" strokeWidth="1.5" strokeLinecap="round" />
  </>,
);

/**
 * Drawn on a grid of 40, so its coordinates don't fit the icons of 16. Lines at 14 and 24.5 down,
 * 15 and 25.5 across, make three rows and three columns.
 */
export const SvgSheetReport = svgIcon(
  40,
  <>
    <rect x="4" y="5" width="32" height="30" rx="4" fill="#35B37E" />
    <path d="M4 14h32M4 24.5h32M15 14v21M25.5 14v21" stroke="#fff" strokeWidth="2" strokeOpacity=".85" />
  </>,
);

/**
 * The ellipse has to follow the body, whose flat top edge it covers. The white arc at y 8 repeats
 * the curve of the bottom.
 */
export const SvgSqlIcon = svgIcon(
  16,
  <>
    <path d="M2.5 4v8c0 1.1 2.5 2 5.5 2s5.5-.9 5.5-2V4z" fill="#7C6CF2" />
    <ellipse cx="8" cy="4" rx="5.5" ry="2" fill="#A79CFA" />
    <path d="M2.5 8c0 1.1 2.5 2 5.5 2s5.5-.9 5.5-2" stroke="#fff" strokeOpacity=".7" />
  </>,
);

export const SvgExcelIcon = svgIcon(
  16,
  <>
    <rect x="1.5" y="1.5" width="13" height="13" rx="2" fill="#2E9E5B" />
    <path d="m5.3 5 5.4 6M10.7 5l-5.4 6" stroke="#fff" strokeWidth="1.5" strokeLinecap="round" />
  </>,
);

/**
 * Both strokes repeat the lower edge of the filled tile, the second 3 units under the first.
 */
export const VisualDataIcon = svgIcon(
  16,
  <>
    <path d="M8 1.5 14.5 5 8 8.5 1.5 5z" fill="#12B5B0" />
    <path d="m2.5 8 5.5 3 5.5-3M2.5 11 8 14l5.5-3" stroke="#12B5B0" strokeWidth="1.3" strokeLinejoin="round" />
  </>,
);

/**
 * JSX takes a tag in lower case for an HTML element, so this one needs a capitalised alias before
 * it can be written as a tag.
 */
export const formIcon = svgIcon(
  16,
  <>
    <path d="M3 3a1.5 1.5 0 0 1 1.5-1.5h5L13 5v8a1.5 1.5 0 0 1-1.5 1.5h-7A1.5 1.5 0 0 1 3 13z" fill="#F08A3C" />
    <path d="M5.5 7.5h5M5.5 10.5h3.5" stroke="#fff" strokeWidth="1.2" strokeLinecap="round" />
  </>,
);

// Signs in fixed colours

export const SvgAdd = svgIcon(
  16,
  <>
    <rect x="1.5" y="1.5" width="13" height="13" rx="2" stroke="#8C8C8C" />
    <path d="M8 5v6M5 8h6" stroke="#8C8C8C" strokeLinecap="round" />
  </>,
);

/**
 * The frame sets fill="none" on the svg, so a path without a fill of its own shows just its
 * stroke.
 */
export const SvgDelete = svgIcon(
  16,
  <path
    d="M2.5 4.2h11M6 4V2.5h4V4M12 4.2l-.6 8.5a1.2 1.2 0 0 1-1.2 1.1H5.8a1.2 1.2 0 0 1-1.2-1.1L4 4.2M6.7 7v4M9.3 7v4"
    stroke="#8C8C8C"
    strokeLinecap="round"
    strokeLinejoin="round"
  />,
);

/**
 * The lens has its centre at 9,9 and a radius of 6, which puts its rim at about 13.2 on the
 * diagonal; the handle starts just outside, at 13.5.
 */
export const SvgSearchIcon = svgIcon(
  20,
  <path
    d="M9 15A6 6 0 1 0 9 3a6 6 0 0 0 0 12zM13.5 13.5 17 17"
    stroke="#BFBFBF"
    strokeWidth="1.5"
    strokeLinecap="round"
  />,
);

/**
 * The stroke is set on the path itself, so a stroke passed as a property to the svg doesn't change
 * it.
 */
export const SvgSpreadsheetNav = svgIcon(
  28,
  <path
    d="M6.5 5h15A1.5 1.5 0 0 1 23 6.5v15a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 5 21.5v-15A1.5 1.5 0 0 1 6.5 5zM5 11h18M5 17h18M11 11v12M17 11v12"
    stroke="#1A1A1A"
    strokeOpacity=".5"
    strokeWidth="1.6"
  />,
);

/**
 * The cross is white and has no ground of its own, so it needs a darker one behind it.
 */
export const SvgGuanbi = svgIcon(
  20,
  <path d="m5 5 10 10M15 5 5 15" stroke="#fff" strokeWidth="1.6" strokeLinecap="round" />,
);

// Signs in the colour of the text around them

export const SvgCopyIcon = svgIcon(
  16,
  <path
    d="M5.5 5.5h7a1 1 0 0 1 1 1v6a1 1 0 0 1-1 1h-6a1 1 0 0 1-1-1zM10.5 5.5v-2a1 1 0 0 0-1-1h-6a1 1 0 0 0-1 1v6a1 1 0 0 0 1 1h2"
    {...line}
  />,
);

/**
 * The spread of line strokes with currentColor, so the CSS color of the surroundings decides.
 */
export const SvgEditIcon = svgIcon(16, <path d="m10.8 2.7 2.5 2.5-7.6 7.6-3.2.7.7-3.2zM9.3 4.2l2.5 2.5" {...line} />);

export const SvgZskj = svgIcon(
  16,
  <path
    d="M8 4C6.7 3 4.7 2.7 2 2.7v9.6c2.7 0 4.7.3 6 1.4 1.3-1.1 3.3-1.4 6-1.4V2.7C11.3 2.7 9.3 3 8 4zM8 4v9.7"
    {...line}
  />,
);

/**
 * Drawn on a grid of 16 but shown at 18 px: everything grows by 1.125, and the stroke of 1.25
 * becomes about 1.4 px.
 */
export const SvgLingdang = svgIcon(
  18,
  <path d="M8 2a4 4 0 0 1 4 4v2.8l1.2 2H2.8l1.2-2V6a4 4 0 0 1 4-4zM6.5 13.2a1.6 1.6 0 0 0 3 0" {...line} />,
  16,
);

export const SvgAddwl = svgIcon(16, <path d="M8 3v10M3 8h10" {...line} />);

export const SvgMoveToIcon = svgIcon(
  16,
  <path d="M13.5 7V5.5a1 1 0 0 0-1-1H8L6.5 3h-3a1 1 0 0 0-1 1v8a1 1 0 0 0 1 1H7M9 11h5M12 9l2 2-2 2" {...line} />,
);

/**
 * The second half is the first one turned by 180 degrees about 8,8, so a change to one has to be
 * mirrored in the other.
 */
export const SvgPublicLink = svgIcon(
  16,
  <path
    d="M6.7 9.3a2.7 2.7 0 0 0 3.9 0l2-2a2.75 2.75 0 0 0-3.9-3.9l-.9.9M9.3 6.7a2.7 2.7 0 0 0-3.9 0l-2 2a2.75 2.75 0 0 0 3.9 3.9l.9-.9"
    {...line}
  />,
);

/**
 * The tray under the arrow is the same as in SvgCForPublication; only the direction of the arrow
 * tells the two apart.
 */
export const SvgApplyForPublication = svgIcon(
  16,
  <path d="M8 10.5v-7M5.3 6 8 3.3 10.7 6M3 10.5v1.7a1 1 0 0 0 1 1h8a1 1 0 0 0 1-1v-1.7" {...line} />,
);

/** Takes an application for publication back. */
export const SvgCForPublication = svgIcon(
  16,
  <path d="M8 3.5v7M5.3 7.8 8 10.5l2.7-2.7M3 10.5v1.7a1 1 0 0 0 1 1h8a1 1 0 0 0 1-1v-1.7" {...line} />,
);

export const SvgMarkAsRead = svgIcon(
  16,
  <path d="M2.5 6.2 8 2.5l5.5 3.7v6.3a1 1 0 0 1-1 1h-9a1 1 0 0 1-1-1zM5.5 8.7l1.8 1.7 3.2-3.2" {...line} />,
);

export const SvgChakanSql = svgIcon(16, <path d="M5.5 4.5 2 8l3.5 3.5M10.5 4.5 14 8l-3.5 3.5M9 3.5l-2 9" {...line} />);

/**
 * A filled outline instead of a stroke, with a colour of its own, so it doesn't take line.
 */
export const SvgAiLumoDropdown = svgIcon(14, <path d="M3.2 4.7 7 8.5l3.8-3.8.9.9L7 10.3 2.3 5.6z" fill="#484848" />);
