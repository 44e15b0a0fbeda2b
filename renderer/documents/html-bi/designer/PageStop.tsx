import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { passOver } from '../../../widgets/base/singleStop';
import { HtmlBiRuntime, type HtmlBiRuntimeHandle, type HtmlBiRuntimeProps } from '../page/HtmlBiRuntime';

/** The page of the designer is one stop of the Tab key, as every canvas is. Who wants to try it goes in, and out again. */
export function PageStop(props: HtmlBiRuntimeProps) {
  const { t } = useTranslation('pages/htmlBi');
  const stop = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const page = useRef<HtmlBiRuntimeHandle>(null);
  useEffect(() => passOver(content.current!), []);
  return (
    <div
      ref={stop}
      className="yqt-html-bi-stop"
      role="application"
      aria-label={t('pageStop')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: Enter leads into the page
      tabIndex={0}
      onKeyDown={({ key, target, currentTarget }) => {
        if (key === 'Enter' && target === currentTarget) page.current?.enter();
      }}
    >
      <div ref={content}>
        <HtmlBiRuntime ref={page} {...props} onEscape={() => stop.current?.focus()} />
      </div>
    </div>
  );
}
