import { ElementWrapper, h } from '../../widgets/base/h';
import { REPORT_PREFIX } from '../../widgets/report/dom';

const PICTURE = `${REPORT_PREFIX}-icon-img`;

/** A small picture of the grid's own toolbars and lists, by name. */
export class Icon extends ElementWrapper {
  private readonly picture: ElementWrapper;

  constructor(name: string, extraClass = '') {
    super('div', `${REPORT_PREFIX}-icon ${extraClass}`);
    this.picture = h('div', `${PICTURE}-${name}`);
    this.child(this.picture);
  }

  setName(name: string): void {
    this.picture.el.className = `${PICTURE} ${name}`;
  }
}
