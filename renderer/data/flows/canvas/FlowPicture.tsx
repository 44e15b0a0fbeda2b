import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { captureElement } from '../../../platform/capture';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { failureText } from '../../../shell/core/failures';
import { lightColors } from '../../../shell/core/theme';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LinePath } from './Lines';
import type { CanvasLayout } from './layout';
import { StepFace } from './StepFace';

const SIZE = { width: 1600, height: 1200 };
const GROUND = '#F3F6F9';
const MARGIN = 1.1;

/** It stands on light ground, whatever the theme. */
const LIGHT = Object.fromEntries(
  Object.entries(lightColors).map(([name, colour]) => [
    `--ant-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
    colour,
  ]),
);

/** Of a flow so large that it would become too small to read, the picture grows. */
export function pictureFrame({ width, height }: Pick<CanvasLayout, 'width' | 'height'>) {
  const [wide, high] = [width * MARGIN, height * MARGIN];
  const scale = Math.min(2, Math.max(0.5, Math.min(SIZE.width / wide, SIZE.height / high)));
  return { scale, width: Math.max(SIZE.width, wide * scale), height: Math.max(SIZE.height, high * scale) };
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
  useEffect(() => {
    const save = async () => {
      try {
        downloadBlob(
          await captureElement(box.current!, { background: GROUND, scale: 1 }),
          `${sanitizeFileName(name)}.png`,
        );
      } catch (failure) {
        message.error(await failureText(failure, t('noPicture')));
      } finally {
        onEnd();
      }
    };
    void save();
  }, []);

  const { scale, width, height } = pictureFrame(layout);
  const left = width / 2;
  const top = (height - layout.height * scale) / 2;
  return (
    <div className="yqt-flow-picture" aria-hidden>
      <div ref={box} className="yqt-flow-paper" style={{ ...LIGHT, width, height, background: GROUND }}>
        <div style={{ transform: `translate(${left}px, ${top}px) scale(${scale})`, transformOrigin: '0 0' }}>
          <svg className="yqt-flow-lines" role="presentation">
            {layout.lines.map((line) => (
              <LinePath key={line.id} line={line} />
            ))}
          </svg>
          {layout.nodes.map((node) => {
            const style = { left: node.position.x, top: node.position.y, width: node.width, height: node.height };
            if (node.type === 'frame') {
              return (
                <div key={node.id} className="yqt-flow-frame" data-loop={node.data.isLoop || undefined} style={style} />
              );
            }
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
