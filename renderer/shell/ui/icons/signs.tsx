/** The signs of what every designer can do, those of pages and those of engines alike. */
import { type CleanHtml, innerHtml } from '../../../kernel/html/markup';
import { EYE_OUTLINED_SVG, REDO_SVG, SAVE_SVG, UNDO_SVG } from '../../../widgets/base/icons';

/** In the look of the icons that the component library has. */
const sign = (drawing: CleanHtml) => () => (
  <span className="anticon" aria-hidden dangerouslySetInnerHTML={innerHtml(drawing)} />
);

export const UndoSign = sign(UNDO_SVG);
export const RedoSign = sign(REDO_SVG);
export const PreviewSign = sign(EYE_OUTLINED_SVG);
export const SaveSign = sign(SAVE_SVG);
