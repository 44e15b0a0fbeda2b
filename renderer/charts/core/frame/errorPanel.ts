import { type ElementWrapper, h } from '../../../widgets/base/h';
import { applyElementStyles, type StyleRecord } from '../../../widgets/base/styles';
import { cssPrefix } from '../base/cssPrefix';

export interface ErrorContent {
  /** The address of a picture. */
  image?: string;
  /** Plain text, one entry for each line. */
  description?: string | string[];
  descriptionCss?: StyleRecord;
}

/** Fills the panel that stands in the place of a drawing, and shows it. */
export function fillErrorPanel(panel: ElementWrapper, { image, description, descriptionCss }: ErrorContent): void {
  const content = h('div', `${cssPrefix}-chart_error_content`);
  if (image) content.child(h('div', `${cssPrefix}-chart_error_image`).child(h('img').attr({ src: image, alt: '' })));
  if (description?.length) {
    const lines = [description].flat().map((line) => {
      const paragraph = h('p').innerText(line);
      applyElementStyles(paragraph.el, descriptionCss);
      return paragraph;
    });
    content.child(h('div', `${cssPrefix}-chart_error_description`).children(...lines));
  }
  panel.el.replaceChildren(content.el);
  panel.show();
}
