/*
 * Shows a service as two buttons side by side, one that opens it and one that toggles the
 * favourite. They are siblings because HTML allows no button inside another. The card keeps no
 * state: the star asks for the opposite of isFavourite, and its look changes once the caller
 * passes the new value.
 */
import { AppstoreOutlined, StarFilled, StarOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Service } from './services';

interface ServiceCardProps {
  service: Service;
  icon?: ReactNode;
  isFavourite: boolean;
  onOpen(): void;
  onFavouriteChange(isFavourite: boolean): void;
}

export function ServiceCard({ service, icon, isFavourite, onOpen, onFavouriteChange }: ServiceCardProps) {
  const { t } = useTranslation('components/serviceCatalog');
  return (
    <div className="yqt-service">
      <button type="button" className="yqt-service-open" onClick={onOpen}>
        {icon ?? <AppstoreOutlined />}
        <span>{service.title}</span>
      </button>
      <button
        type="button"
        className="yqt-service-star"
        aria-pressed={isFavourite}
        aria-label={t(isFavourite ? 'quxiaoshoucang' : 'shoucang')}
        title={t(isFavourite ? 'quxiaoshoucang' : 'shoucang')}
        onClick={() => onFavouriteChange(!isFavourite)}
      >
        {isFavourite ? <StarFilled /> : <StarOutlined />}
      </button>
    </div>
  );
}
