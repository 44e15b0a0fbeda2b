import './scrollbar.css';
import { getPrefix } from '../base/config';

/** Gives a scrolling element the kit's slim scroll bars, which show while the pointer is over it. */
export class CustomScrollbar {
  private readonly className = `${getPrefix()}-scrollbar`;

  constructor(private readonly element: HTMLElement) {
    element.classList.add(this.className);
  }

  destroy(): void {
    this.element.classList.remove(this.className);
  }
}
