/** Pictures as addresses for an <img>. */
const picture = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`;

/**
 * Colours can be given with a plain #, because picture encodes the whole text; left as it is, a #
 * would start the fragment and cut the address short. Without width and height in the svg, the
 * <img> decides the size. The shoulders end at about y 60.6, inside the disc, which reaches 64.
 */
const user = (surface: string, figure: string) =>
  picture(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><circle cx="32" cy="32" r="32" fill="${surface}"/><circle cx="32" cy="25" r="10" fill="${figure}"/><path d="M12.5 54a20 17 0 0 1 39 0 32 32 0 0 1-39 0z" fill="${figure}"/></svg>`,
  );

/**
 * Built once when the module loads, as plain strings.
 */
export const userHeaderLight = user('#E3EBF6', '#8FA8C8');
export const userHeaderDark = user('#273248', '#6F86A8');

/** The assistant's logo. */
export const AILogo = picture(
  `<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96"><defs><linearGradient id="a" x1="12" y1="8" x2="84" y2="92" gradientUnits="userSpaceOnUse"><stop stop-color="#4DA3FF"/><stop offset="1" stop-color="#6B5CF6"/></linearGradient></defs><rect width="96" height="96" rx="26" fill="url(#a)"/><path d="M28 34h40a8 8 0 0 1 8 8v20a8 8 0 0 1-8 8H50L38 80V70H28a8 8 0 0 1-8-8V42a8 8 0 0 1 8-8z" fill="#fff"/><path d="M48 34V24" stroke="#fff" stroke-width="5" stroke-linecap="round"/><circle cx="48" cy="20" r="5" fill="#fff"/><circle cx="38" cy="52" r="5" fill="#5B6CF8"/><circle cx="58" cy="52" r="5" fill="#5B6CF8"/></svg>`,
);
