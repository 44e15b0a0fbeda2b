/*
 * Shows an icon button and, once it is pressed, the whole of a code value in a dialog, for reading
 * or for editing. Inside the dialog the value is turned into text, which may take a while, so a
 * spinner holds the editor's place until then. On confirmation the text is read from the editor
 * through a ref and handed to `onChange`; cancelling drops it.
 */
import { ExpandOutlined } from '@ant-design/icons';
import { Button, Spin, Tooltip } from 'antd';
import { type Ref, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../dialog/BasicModal';
import { CodeEditor, type CodeEditorHandle } from './CodeEditor';
import { wholeText } from './viewedText';

const HEIGHT = '70vh';

interface AmplifierProps {
  value: unknown;
  language?: string;
  readOnly?: boolean;
  /** Gets the edited text when the user confirms it. */
  onChange?(text: string): void;
}

/** The control that opens a code value in full. */
export function Amplifier({ value, language = 'json', readOnly = true, onChange }: AmplifierProps) {
  const { t } = useTranslation('components/codeEditor');
  const [isOpen, setOpen] = useState(false);
  const editor = useRef<CodeEditorHandle>(null);
  const close = () => setOpen(false);
  // While the spinner shows, the ref holds no editor: confirming then only closes the dialog, and
  // `onChange` isn't told an empty text.
  function confirm() {
    if (editor.current) onChange?.(editor.current.getValue());
    close();
  }
  return (
    <>
      <Tooltip title={t('fangda')}>
        <Button
          className="yqt-editor-tool"
          type="text"
          size="small"
          icon={<ExpandOutlined />}
          aria-label={t('fangda')}
          onClick={() => setOpen(true)}
        />
      </Tooltip>
      <BasicModal
        open={isOpen}
        title={t(readOnly ? 'chakan' : 'bianji')}
        width="80vw"
        showFooter={!readOnly}
        maskClosable={readOnly}
        onOk={confirm}
        onCancel={close}
      >
        <WholeValue ref={editor} {...{ value, language, readOnly }} />
      </BasicModal>
    </>
  );
}

type WholeValueProps = Pick<AmplifierProps, 'value' | 'language' | 'readOnly'> & { ref: Ref<CodeEditorHandle> };

/** Written out only when it shows: it may be large. */
function WholeValue({ value, language = 'json', ...editor }: WholeValueProps) {
  // Undefined means not written out yet; an empty text is a result and gets an editor. After a
  // change of value the earlier text stays until the new one arrives.
  const [text, setText] = useState<string>();
  useEffect(() => {
    const task = new AbortController();
    void Promise.resolve(wholeText(value, language, task.signal)).then((whole) => {
      // A task that was replaced or unmounted may still settle; its text must not take the place
      // of a newer one.
      if (!task.signal.aborted) setText(whole);
    });
    return () => task.abort();
  }, [value, language]);
  if (text !== undefined) return <CodeEditor {...editor} language={language} value={text} height={HEIGHT} />;
  return (
    <div className="yqt-editor-busy" style={{ height: HEIGHT }}>
      <Spin />
    </div>
  );
}
