/*
 * Asks the server for a restyled dashboard and shows the answer as a proposal, so it can be taken
 * back like one of the assistant's. Requests may overlap: each takes a number, and only the holder
 * of the latest may change the dashboard, report an error or end the busy state.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import { isRecord, recordOf } from '../../../kernel/records';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { ensurePreviewDesignerConfig } from './preview';

type Theme = NonNullable<DashboardConfig['theme']>;

/**
 * The theme stands in two places, on the dashboard and on its canvas, and both must agree.
 */
const withTheme = (config: DashboardConfig, theme: Theme): DashboardConfig => ({
  ...config,
  theme,
  canvas: { ...config.canvas, theme },
});

/** Has the server restyle a whole dashboard for a theme. When that fails, the theme of before is back. */
export class ThemeSwitch {
  /** Counts the requests: an older answer changes nothing. */
  #latest = 0;

  constructor(private readonly designer: Designer) {}

  async run(theme: Theme, previous: Theme): Promise<void> {
    const { designer } = this;
    const { restyle } = designer.options;
    if (!restyle || !theme.mode || !theme.preset) return;
    this.#latest += 1;
    const own = this.#latest;
    designer.setBusy(true);
    try {
      const answer = await restyle(designer.getSaveData(), theme);
      // The finally block still runs here, but leaves the busy state to the newer request.
      if (own !== this.#latest) return;
      if (!answer.success || !isRecord(answer.config)) throw new Error(answer.message || say('完整风格预览生成失败'));
      designer.proposals.show(ensurePreviewDesignerConfig(answer.config, designer.config));
    } catch (error) {
      if (own !== this.#latest) return;
      // Only the theme goes back, on the configuration of now, so other edits made during the wait
      // stay.
      designer.edit({ kind: 'themeUpdate' }, withTheme(designer.config, previous));
      const { message } = recordOf(error instanceof Error ? { message: error.message } : error);
      LmMessage.error(String(message || say('完整风格切换失败，已恢复原主题')));
    } finally {
      if (own === this.#latest) designer.setBusy(false);
    }
  }
}
