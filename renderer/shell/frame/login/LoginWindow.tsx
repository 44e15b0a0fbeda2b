import { Spin } from 'antd';
import { Suspense } from 'react';
import { createHashRouter, Navigate, Outlet, RouterProvider } from 'react-router';
import { lazyPage } from '../../core/routes';
import { TitleBar } from '../title-bar/TitleBar';
import { ClientLogin } from './ClientLogin';
import './loginWindow.css';

/** The pages of the login window. */
const router = createHashRouter([
  {
    element: <LoginFrame />,
    children: [
      { path: '/login', element: <ClientLogin /> },
      { path: '/client_servers', element: lazyPage(() => import('../servers')) },
      { path: '*', element: <Navigate to="/login" replace /> },
    ],
  },
]);

export default function LoginWindow() {
  return <RouterProvider router={router} />;
}

function LoginFrame() {
  return (
    <div className="yqt-login-window">
      <TitleBar resizable={false} />
      <Suspense fallback={<Spin className="yqt-login-wait" />}>
        <Outlet />
      </Suspense>
    </div>
  );
}
