import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { chartLibraryUrl } from '../../../platform/chartLibrary';
import { openFromAnswer } from '../../../shell/core/writtenLinks';
import { authorFrame, isOwnBrowser } from '../../../widgets/frame/authorFrame';
import files from '../../../widgets/frame/openPage.ts?frame';
import { withoutChartLib } from './chartLibrary';
import './SandboxedHtml.css';

interface SandboxedHtmlProps {
  html: string;
  /** What the page is, for those who can't see it. */
  title: string;
  /** "content" grows with the page, "fill" takes the height of its place. */
  height?: 'content' | 'fill';
}

const LEAST_HEIGHT = 48;
const GREATEST_HEIGHT = 6000;
/** A page as high as its frame and a little more would grow for ever. */
const MOST_GROWTHS = 30;

const PAGE_STYLE = `:root{color-scheme:light}
body{font:14px/1.6 system-ui,"PingFang SC","Microsoft YaHei","Noto Sans CJK SC",sans-serif;color:#1a1a1a;background:#fff}`;

/** A page may say that it wants any number. */
const MOST_SITES = 20;

/** The sites from which each page may load, as the user has said. Elsewhere than in the client its scripts wait for that, too. */
const allowedSites = new Map<string, readonly string[]>();
const WAITS = /<(?:script|link|iframe)[\s/>]|\son\w+\s*=/i;

/**
 * Shows HTML that an agent wrote, with its scripts, where it can reach nothing of the client. What it wants from other
 * sites loads when the user agrees: it could send what the agent knows along.
 */
export function SandboxedHtml({ html, title, height = 'content' }: SandboxedHtmlProps) {
  const { t } = useTranslation('components/agentChat');
  const place = useRef<HTMLDivElement>(null);
  const [sites, setSites] = useState(() => allowedSites.get(html));
  const [blocked, setBlocked] = useState<readonly string[]>([]);
  const [contentHeight, setContentHeight] = useState(LEAST_HEIGHT);

  // Each page gets a frame of its own: one that changes its document while it loads may never draw it.
  useEffect(() => {
    let growths = 0;
    const onHeight = (wanted: number) => {
      const next = Math.min(Math.max(wanted, LEAST_HEIGHT), GREATEST_HEIGHT);
      setContentHeight((current) => {
        if (next > current) growths += 1;
        return growths > MOST_GROWTHS ? current : next;
      });
    };
    const onBlocked = (site: string) =>
      setBlocked((known) => (known.length === MOST_SITES || known.includes(site) ? known : [...known, site]));
    const { page, isUsed } = withoutChartLib(html);
    const isStill = !isOwnBrowser && !sites;
    const confined = { files: isUsed ? [...files, chartLibraryUrl] : files, sites: sites ?? [], isStill };
    const frame = authorFrame({
      html: page,
      title,
      style: PAGE_STYLE,
      confined,
      onBlocked,
      onOpen: openFromAnswer,
      onHeight,
    });
    place.current?.replaceChildren(frame.element);
    return () => frame.destroy();
  }, [html, title, sites]);

  const load = () => {
    const all = [...(sites ?? []), ...blocked];
    allowedSites.set(html, all);
    setBlocked([]);
    setSites(all);
  };
  const waits = !isOwnBrowser && !sites && WAITS.test(html);
  return (
    <div className={height === 'fill' ? 'chat-sdk-sandbox-box fill' : 'chat-sdk-sandbox-box'}>
      {(blocked.length > 0 || waits) && (
        <div className="chat-sdk-sandbox-notice">
          <span>
            {waits
              ? t('yemianyaoyunxing')
              : t('yemianyaojiazai', {
                  sites: blocked.map((site) => site.replace(/^https?:\/\//, '')).join(t('biaodianfenge')),
                })}
          </span>
          <button type="button" onClick={load}>
            {t('jiazaineirong')}
          </button>
        </div>
      )}
      <div ref={place} className="chat-sdk-sandbox" style={{ height: height === 'fill' ? '100%' : contentHeight }} />
    </div>
  );
}
