import { displayText, extendDisplayTexts } from '../../widgets/base/texts';

extendDisplayTexts({
  群组: 'Group',
});

/** A text of the canvas in the display language. */
export const say = displayText;
