import { Button } from 'antd';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { describeLanguage } from '../../../shell/core/translations';
import { LivePage, type LivePageOptions } from './LivePage';
import './runtime.css';

export type HtmlBiRuntimeHandle = Pick<LivePage, 'refresh' | 'capture'>;

export interface HtmlBiRuntimeProps
  extends Pick<LivePageOptions, 'document' | 'resource' | 'title' | 'shareToken' | 'values' | 'onError'> {
  onReady?(): void;
  ref?: Ref<HtmlBiRuntimeHandle>;
}

/** A live HTML page, with its scripts, in a frame that can neither act for its reader nor tell anybody what it shows. */
export function HtmlBiRuntime({ document, resource, title, shareToken, values, ref, ...props }: HtmlBiRuntimeProps) {
  const { t, i18n } = useTranslation(['pages/htmlBi', 'common']);
  const language = describeLanguage(i18n.language).normalizedLanguage === 'en' ? 'en' : 'zh';
  const place = useRef<HTMLDivElement>(null);
  const page = useRef<LivePage>(undefined);
  const [attempt, setAttempt] = useState(0);
  const [lost, setLost] = useState<'failed' | 'left'>();
  const onError = useEffectEvent(props.onError ?? (() => {}));
  const onReady = useEffectEvent(() => {
    setLost(undefined); // a frame that was moved on the page has loaded again
    props.onReady?.();
  });
  const open = useEffectEvent(() => {
    const how = { document, resource, title, shareToken, values, language } as const;
    return new LivePage({ ...how, onError, onReady, onLost: setLost });
  });
  const { type, id } = resource;

  useEffect(() => {
    setLost(undefined);
    const opened = open();
    page.current = opened;
    place.current?.append(opened.element);
    return () => {
      page.current = undefined;
      opened.destroy();
    };
  }, [document, type, id, shareToken, language, attempt]);

  useImperativeHandle(ref, () => ({
    refresh: () => page.current?.refresh(),
    capture: (format) => page.current!.capture(format),
  }));
  const again = (
    <Button type="primary" onClick={() => setAttempt(attempt + 1)}>
      {t('common:chongshi')}
    </Button>
  );
  return (
    <div className="yqt-html-bi">
      <div ref={place} hidden={lost !== undefined} />
      {lost && <ResultPage status="warning" title={t(lost)} subTitle="" extra={again} fill />}
    </div>
  );
}
