import { Button, Spin } from 'antd';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { GuestAccess } from '../../../services/htmlBi';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { describeLanguage } from '../../../shell/core/translations';
import { LivePage, type LivePageOptions, lacksScripts } from './LivePage';
import './runtime.css';

export type HtmlBiRuntimeHandle = Pick<LivePage, 'refresh' | 'capture' | 'enter'>;

export interface HtmlBiRuntimeProps
  extends GuestAccess,
    Pick<LivePageOptions, 'document' | 'resource' | 'title' | 'values' | 'onError'> {
  /** The id of the component that its designer works on. */
  marked?: string;
  onReady?(): void;
  onEscape?(): void;
  ref?: Ref<HtmlBiRuntimeHandle>;
}

/** A live HTML page, with its scripts, in a frame that can neither act for its reader nor tell anybody what it shows. */
export function HtmlBiRuntime(props: HtmlBiRuntimeProps) {
  const { document, resource, title, shareToken, authorization, values, marked, ref } = props;
  const { t, i18n } = useTranslation(['pages/htmlBi', 'common']);
  const language = describeLanguage(i18n.language).normalizedLanguage === 'en' ? 'en' : 'zh';
  const place = useRef<HTMLDivElement>(null);
  /** What shows, and what takes its place as soon as it stands: a page that was changed doesn't flicker. */
  const pages = useRef<{ shown?: LivePage; next?: LivePage; of?: string }>({});
  /** The marked component that its designer has been shown. */
  const seen = useRef<string>(undefined);
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<'loading' | 'stands' | 'failed' | 'left'>('loading');
  const onError = useEffectEvent(props.onError ?? (() => {}));
  const onEscape = useEffectEvent(props.onEscape ?? (() => {}));
  const onReady = useEffectEvent((page: LivePage) => {
    const { shown, next, of } = pages.current;
    const wasEntered = shown !== page && shown?.isEntered;
    if (shown !== page) shown?.destroy();
    // One that was moved on the page, or whose scripts say so, stands again.
    pages.current = { shown: page, next: next === page ? undefined : next, of };
    page.reveal();
    if (wasEntered) page.enter(); // who works in a page that changes goes on in the new one
    page.mark(marked, marked !== seen.current);
    seen.current = marked;
    setState('stands');
    props.onReady?.();
  });
  const close = () => {
    for (const page of [pages.current.shown, pages.current.next]) page?.destroy();
    pages.current = {};
  };
  const onLost = useEffectEvent((reason: 'failed' | 'left') => {
    close();
    setState(reason);
  });
  const open = useEffectEvent((top: number) => {
    const how = { document, resource, title, shareToken, authorization, values, language, top } as const;
    const page: LivePage = new LivePage({ ...how, onError, onReady: () => onReady(page), onLost, onEscape });
    return page;
  });
  const { type, id, content_hash } = resource;

  useEffect(() => {
    const of = `${type} ${id}`;
    const { shown, next, of: before } = pages.current;
    next?.destroy();
    const isSame = before === of && shown !== undefined;
    if (!isSame) {
      shown?.destroy();
      setState('loading');
    }
    const opened = open(isSame ? shown.top : 0);
    pages.current = { shown: isSame ? shown : undefined, next: opened, of };
    place.current?.append(opened.element);
  }, [document, type, id, content_hash, shareToken, language, attempt]);
  useEffect(() => {
    const { shown } = pages.current;
    if (marked !== undefined && !shown?.has(marked)) return; // one that was just added comes with the next page
    shown?.mark(marked, true);
    seen.current = marked;
  }, [marked]);
  const end = useEffectEvent(close);
  useEffect(() => () => end(), []);

  const latest = () => pages.current.next ?? pages.current.shown;
  useImperativeHandle(ref, () => ({
    refresh: () => latest()?.refresh(),
    capture: (format) => latest()!.capture(format),
    enter: () => pages.current.shown?.enter(),
  }));
  const retry = () => {
    setState('loading');
    setAttempt(attempt + 1);
  };
  const again = (
    <Button type="primary" onClick={retry}>
      {t('common:chongshi')}
    </Button>
  );
  const isLost = state === 'failed' || state === 'left';
  return (
    <div className="yqt-html-bi">
      <div ref={place} hidden={isLost} />
      {state === 'stands' && lacksScripts(props) && <p className="yqt-html-bi-remark">{t('still')}</p>}
      {state === 'loading' && <Spin />}
      {isLost && <ResultPage status="warning" title={t(state)} subTitle="" extra={again} fill />}
    </div>
  );
}
