import { resolveThemeAssetUri } from '../../../charts/core/theme/assets';

/** The client's own pictures, by the folder below "static". */
const PICTURES = {
  /** Frames of a widget. */
  chartBackImgs: ['corners', 'brackets', 'cut-corners', 'double-line', 'title-tab', 'top-light', 'side-light'],
  /** Buttons that lead somewhere. */
  navigationBackImgs: ['home', 'back', 'chart', 'map', 'people', 'list', 'search', 'warning'],
  /** Grounds of pages and large parts. */
  backImgs: ['dots', 'grid', 'hexagons', 'waves', 'glow', 'rings', 'peaks'],
} as const;

type Folder = keyof typeof PICTURES;

export function folderFor({ key, pkey }: { key?: string; pkey?: string }): Folder {
  if (pkey === 'style' || pkey === 'base') return 'chartBackImgs';
  return pkey === 'imageStyle' && key === 'imageUpload' ? 'navigationBackImgs' : 'backImgs';
}

/** The addresses as the page of the author finds them. */
export const picturesIn = (folder: Folder): string[] =>
  PICTURES[folder].map((name) => resolveThemeAssetUri(`/static/${folder}/${name}.svg`));
