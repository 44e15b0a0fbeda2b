/*
 * Routes the login window by the hash of its address, with the login form and the lazily loaded
 * server list inside one WindowFrame; unknown paths are replaced by the login.
 */
import { createHashRouter, Navigate, RouterProvider } from 'react-router';
import { lazyPage } from '../../core/routes';
import { WindowFrame } from '../window/WindowFrame';
import { ClientLogin } from './ClientLogin';
import './loginWindow.css';

/** The pages of the login window. */
const router = createHashRouter([
  {
    element: <WindowFrame />,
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
