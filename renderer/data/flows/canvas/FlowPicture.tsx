/*
 * Renders a flow a second time at a fixed size on light ground and copies it piece by piece into
 * one canvas, which is then downloaded as a PNG. `from` drives the loop: each value renders one
 * piece, the effect captures and copies it, and then sets the next value until the full height is
 * reached. `onEnd` is called after the download and after a failure, and the owner is expected to
 * unmount the component then.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { captureElement } from '../../../platform/capture';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { failureText } from '../../../shell/core/failures';
import { lightColors, lightStatusTexts } from '../../../shell/core/theme';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LinePath } from './Lines';
import type { CanvasLayout } from './layout';
import { StepFace } from './StepFace';

/**
 * The smallest picture; a small flow is centred in it.
 */
const SIZE = { width: 1600, height: 1200 };
const GROUND = '#F3F6F9';
/**
 * A factor, not pixels: it leaves about a twentieth of the flow's size free on each side.
 */
const MARGIN = 1.1;

/** It stands on light ground, whatever the theme. */
const LIGHT = Object.fromEntries(
  Object.entries({ ...lightColors, ...lightStatusTexts }).map(([name, colour]) => [
    `--ant-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
    colour,
  ]),
);

/** The longest side that browsers can draw. */
const LONGEST_SIDE = 32_767;
/** A long picture is drawn in pieces of this height, so that the page stays at hand. */
const PIECE = 2000;

/** Of a flow so large that it would become too small to read, the picture grows. */
export function pictureFrame({ width, height }: Pick<CanvasLayout, 'width' | 'height'>) {
  // A flow of 400 × 10,000 becomes 440 × 11,000 with its margin. Fitting it in would need a scale
  // of 0.11, so 0.5 is taken and the picture grows to 1600 × 5500. At a height of 100,000 even 0.5
  // is too much, and the longest side brings the scale down to about 0.298.
  const [wide, high] = [width * MARGIN, height * MARGIN];
  const readable = Math.min(2, Math.max(0.5, Math.min(SIZE.width / wide, SIZE.height / high)));
  const scale = Math.min(readable, LONGEST_SIDE / Math.max(wide, high));
  return {
    scale,
    width: Math.floor(Math.max(SIZE.width, wide * scale)),
    height: Math.floor(Math.max(SIZE.height, high * scale)),
  };
}

interface FlowPictureProps {
  layout: CanvasLayout;
  name: string;
  onEnd(): void;
}

/** Draws the whole flow once more, also what is out of view on the canvas, and saves it as a picture. */
export function FlowPicture({ layout, name, onEnd }: FlowPictureProps) {
  const { t } = useTranslation('pages/flows');
  const message = useMessage();
  const box = useRef<HTMLDivElement>(null);
  // Frame and canvas are fixed on mounting, so that all pieces share one scale and land in the
  // same picture.
  const [{ scale, width, height }] = useState(() => pictureFrame(layout));
  const [picture] = useState(() => Object.assign(document.createElement('canvas'), { width, height }));
  const [from, setFrom] = useState(0);
  const piece = Math.min(PIECE, height - from);

  useEffect(() => {
    let isShown = true;
    const draw = async () => {
      // Captured at scale 1, so that a pixel of the piece is a pixel of the picture and `from`
      // fits as its offset.
      const drawn = await createImageBitmap(await captureElement(box.current!, { background: GROUND, scale: 1 }));
      picture.getContext('2d')!.drawImage(drawn, 0, from, width, piece);
      // After unmounting, neither another piece is begun nor a file saved.
      if (!isShown) return;
      if (from + piece < height) return setFrom(from + piece);
      const file = await new Promise<Blob | null>((resolve) => picture.toBlob(resolve));
      if (file) downloadBlob(file, `${sanitizeFileName(name)}.png`);
      else message.error(t('noPicture'));
      onEnd();
    };
    draw().catch(async (failure) => {
      message.error(await failureText(failure, t('noPicture')));
      onEnd();
    });
    return () => {
      isShown = false;
    };
  }, [from]);

  // Where the flow begins, seen from the top of this piece. At a height of 5500 and a flow of
  // 10,000 at scale 0.5 it is 250 for the first piece and -1750 for the second. A step at 4000
  // then stands at 2250, beyond the first piece of 2000, and at 250 in the second. What crosses a
  // border is rendered for both pieces.
  const top = (height - layout.height * scale) / 2 - from;
  const isInPiece = (start: number, end: number) => end * scale + top >= 0 && start * scale + top <= piece;
  return (
    <div className="yqt-flow-picture" aria-hidden>
      <div ref={box} className="yqt-flow-paper" style={{ ...LIGHT, width, height: piece, background: GROUND }}>
        <div style={{ transform: `translate(${width / 2}px, ${top}px) scale(${scale})`, transformOrigin: '0 0' }}>
          <svg className="yqt-flow-lines" role="presentation">
            {layout.lines
              .filter(({ area }) => isInPiece(area.top, area.bottom))
              .map((line) => (
                <LinePath key={line.id} line={line} />
              ))}
          </svg>
          {layout.nodes.map((node) => {
            const { position, height: high = 0 } = node;
            if (!isInPiece(position.y, position.y + high)) return null;
            const style = { left: position.x, top: position.y, width: node.width, height: high };
            if (node.type === 'frame') {
              return (
                <div key={node.id} className="yqt-flow-frame" data-loop={node.data.isLoop || undefined} style={style} />
              );
            }
            // Nodes that are neither frames nor steps serve the work on the canvas and are left
            // out of the picture.
            if (node.type !== 'step') return null;
            return (
              <div key={node.id} className="yqt-flow-step" style={style}>
                <div>
                  <StepFace {...node.data} />
                </div>
              </div>
            );
          })}
        </div>
      </div>
    </div>
  );
}
