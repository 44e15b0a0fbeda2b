/*
 * Lays out a page as an outer frame around a card, which holds the head, then `afterHeader`, then
 * the body. The props only switch class names and pass styles on; nothing is kept in state.
 * `className` and `style` go to the outer frame, `contentClassName` and `contentStyle` to the
 * body.
 */
import type { CSSProperties, ReactNode } from 'react';
import { classes } from '../classes';
import { ChromeHeader, type ChromeHeaderProps, hasHeader } from './ChromeHeader';

export interface PageContainerProps extends ChromeHeaderProps {
  /** Stands between the head and the content. */
  afterHeader?: ReactNode;
  /**
   * Embedded pages get an extra class on both the frame and the card.
   */
  variant?: 'page' | 'embedded';
  /** Whether the content lies on a card. */
  isLayout?: boolean;
  /** Whether the card runs to the edges. */
  flat?: boolean;
  /**
   * Written to the frame as `data-density`; when undefined, the attribute is absent.
   */
  density?: string;
  className?: string;
  style?: CSSProperties;
  contentClassName?: string;
  contentStyle?: CSSProperties;
  children?: ReactNode;
}

/** The frame of every page. */
export function PageContainer({
  title,
  subtitle,
  titleExtra,
  actions,
  afterHeader,
  variant = 'page',
  isLayout = true,
  flat = false,
  density,
  className,
  style,
  contentClassName,
  contentStyle,
  children,
}: PageContainerProps) {
  // Gathered once, so that the check and the head see the same parts.
  const header = { title, subtitle, titleExtra, actions };
  const isEmbedded = variant === 'embedded';
  return (
    <div
      data-density={density}
      className={classes('yqt-page', flat && 'yqt-page-flat', isEmbedded && 'yqt-page-embedded', className)}
      style={style}
    >
      <section
        className={classes(
          'yqt-page-card',
          flat && 'yqt-page-card-edge',
          isEmbedded && 'yqt-page-card-embedded',
          !isLayout && 'yqt-page-card-flat',
        )}
      >
        {hasHeader(header) && <ChromeHeader {...header} />}
        {afterHeader}
        <div
          className={classes('yqt-page-body', !isLayout && 'yqt-page-body-flat', contentClassName)}
          style={contentStyle}
        >
          {children}
        </div>
      </section>
    </div>
  );
}
