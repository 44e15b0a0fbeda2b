/*
 * Renders a fading carousel that moves to the next topic every six seconds.
 */
import { Carousel } from 'antd';
import { useTranslation } from 'react-i18next';

/**
 * Each entry completes two text keys: "kanban" needs liangdian.kanban.biaoti and
 * liangdian.kanban.shuoming.
 */
const TOPICS = ['kanban', 'shuju', 'zhinengti'] as const;

/** What the platform is for, beside the login. */
export function Highlights() {
  const { t } = useTranslation('pages/login');
  return (
    <aside className="yqt-account-highlights">
      <Carousel autoplay autoplaySpeed={6000} effect="fade">
        {TOPICS.map((topic) => (
          <div key={topic}>
            <h2>{t(`liangdian.${topic}.biaoti`)}</h2>
            <p>{t(`liangdian.${topic}.shuoming`)}</p>
          </div>
        ))}
      </Carousel>
    </aside>
  );
}
