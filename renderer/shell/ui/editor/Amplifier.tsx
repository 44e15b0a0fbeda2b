import { ExpandOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { type Ref, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../dialog/BasicModal';
import { CodeEditor, type CodeEditorHandle } from './CodeEditor';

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
  function confirm() {
    onChange?.(editor.current?.getValue() ?? '');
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
function WholeValue({ value, ...editor }: WholeValueProps) {
  const text = useMemo(() => fullText(value), [value]);
  return <CodeEditor {...editor} value={text} height="70vh" />;
}

function fullText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value !== 'object') return String(value);
  try {
    return JSON.stringify(value, null, 2);
  } catch {
    return '[Object]';
  }
}
