import { Button } from 'antd';
import { type MouseEvent, memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import './form.css';

interface BottomToolbarProps {
  onCancel?(): void;
  onOk?(): void;
  onPrev?(): void;
  onNext?(): void;
  cancelText?: ReactNode;
  prevText?: ReactNode;
  nextText?: ReactNode;
  okText?: ReactNode;
  loading?: boolean;
  /** Content at the left end. */
  extraContent?: ReactNode;
  showPrev?: boolean;
  showNext?: boolean;
}

/** Enter in a field of the form clicks its submit button. What that does is up to the dialog, not to the browser. */
const submit = (action?: () => void) => ({
  type: 'primary' as const,
  htmlType: 'submit' as const,
  onClick(event: MouseEvent) {
    event.preventDefault();
    action?.();
  },
});

/** The buttons under a dialog whose settings are spread over tabs or steps. */
export const BottomToolbar = memo(function BottomToolbar(props: BottomToolbarProps) {
  const { onCancel, onOk, onPrev, onNext, loading = false, extraContent, showPrev = false, showNext = false } = props;
  const { t } = useTranslation('common');
  return (
    <div className="yqt-bottom-toolbar">
      <div>{extraContent}</div>
      <div>
        <Button disabled={loading} onClick={onCancel}>
          {props.cancelText ?? t('quxiao')}
        </Button>
        {showPrev && (
          <Button disabled={loading} onClick={onPrev}>
            {props.prevText ?? t('shangyibu')}
          </Button>
        )}
        {showNext ? (
          <Button {...submit(onNext)} disabled={loading}>
            {props.nextText ?? t('xiayibu')}
          </Button>
        ) : (
          <Button {...submit(onOk)} loading={loading}>
            {props.okText ?? t('queding')}
          </Button>
        )}
      </div>
    </div>
  );
});
