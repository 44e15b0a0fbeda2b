import './texts';
import './rich-text.css';
import { plainMarkup } from '../../kernel/html/plainMarkup';
import { h } from '../base/h';
import { displayText } from '../base/texts';
import { LmModal } from '../modal/LmModal';
import { codeExamples } from './examples';
import { LmRichText, type RichTextOptions } from './LmRichText';

interface Result {
  type: 'confirm';
  /** Markup. */
  content: string;
}

const NAME = 'lm-rich-editor';

/**
 * Whether the box can hold some markup without losing any of it. Whatever could run would do so with the rights of
 * whoever opens it, and a style sheet would dress the page around the box.
 */
const canBeRich = (markup: string) =>
  !/<style[\s>]|function\s*\(\s*\)\s*\{/i.test(markup) && plainMarkup(markup) !== null;

/** A dialog for markup, as a text with looks or as source. The callback hears of what is confirmed. */
export class newEditor {
  private content = '';
  private mode: 'rich' | 'source' = 'rich';
  private readonly box: LmRichText;
  private readonly modal: LmModal;
  private readonly switcher = h('button', `${NAME}-switch`).attr('type', 'button');
  private readonly reason = h('span', `${NAME}-reason`).attr('role', 'status');
  private readonly rich = h('div', `${NAME}-rich`);
  private readonly source = h('div', `${NAME}-source`);
  private readonly text = h('textarea', `${NAME}-source-textarea`).attr({
    spellcheck: false,
    'aria-label': displayText('源码'),
  });

  constructor(callback: (result: Result) => void, { uploadImage }: Pick<RichTextOptions, 'uploadImage'> = {}) {
    this.box = new LmRichText(this.rich.el, {
      label: displayText('添加内容'),
      uploadImage,
      onChange: (markup) => {
        this.content = markup;
      },
    });
    this.text.on('input', () => {
      this.content = this.text.el.value;
      this.reason.innerText('');
    });
    this.switcher.on('click', () => this.switchMode());
    const examples = codeExamples.map(({ label, code }) =>
      h('button', `${NAME}-example-button`)
        .attr('type', 'button')
        .innerText(displayText(label))
        .on('click', () => this.insertExample(code)),
    );
    const list = h('div', `${NAME}-examples`).children(
      h('div', `${NAME}-examples-title`).innerText(displayText('代码示例')),
      h('div', `${NAME}-examples-list`).children(...examples),
    );
    const content = h('div', `${NAME}-content`).children(
      h('div', `${NAME}-head`).children(this.switcher, this.reason),
      h('div', `${NAME}-body`).children(this.rich, this.source.children(this.text, list)),
    );
    this.modal = new LmModal({
      title: displayText('添加内容'),
      content: content.el,
      width: 'min(860px, 94vw)',
      centered: true,
      maskClosable: false,
      onOk: () => callback({ type: 'confirm', content: this.content }),
      afterClose: () => this.destroy(),
    });
    this.showAs('rich');
  }

  CustomSetVal(markup: string): void {
    this.content = markup;
    const isRich = canBeRich(markup);
    this.showAs(isRich ? 'rich' : 'source');
    if (!isRich) this.explain();
  }

  show(): void {
    this.modal.open();
  }

  destroy(): void {
    this.box.destroy();
    this.modal.destroy();
  }

  private showAs(mode: 'rich' | 'source'): void {
    this.mode = mode;
    const isRich = mode === 'rich';
    // What nobody has changed stays as it was written.
    if (isRich) this.box.setValue(this.content);
    else this.text.val(this.content);
    this.rich.el.hidden = !isRich;
    this.source.el.hidden = isRich;
    this.switcher.innerText(displayText(isRich ? '显示源码' : '显示富文本'));
    this.reason.innerText('');
  }

  private switchMode(): void {
    if (this.mode === 'source' && !canBeRich(this.content)) {
      this.explain();
      return;
    }
    this.showAs(this.mode === 'rich' ? 'source' : 'rich');
    if (this.mode === 'source') this.text.el.focus();
  }

  private explain(): void {
    this.reason.innerText(displayText('含有样式表、脚本或页面元素，只能以源码编辑'));
  }

  /** In the place of the selected text, which the field's own undo can bring back. */
  private insertExample(code: string): void {
    this.text.el.focus();
    document.execCommand('insertText', false, code);
  }
}
