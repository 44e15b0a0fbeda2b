import { CaretRightOutlined, LoadingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { ReactNode } from 'react';
import type { Preview } from './kind';

/** Reads the first rows. It can be pressed again meanwhile: whoever has corrected a slow query doesn't wait for it. */
export const RunButton = ({ preview, children }: { preview: Preview; children: ReactNode }) => (
  <Button
    type="primary"
    icon={preview.isLoading ? <LoadingOutlined /> : <CaretRightOutlined />}
    onClick={() => void preview.run()}
  >
    {children}
  </Button>
);
