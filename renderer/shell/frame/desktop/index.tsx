export { ClientShell } from './ClientShell';
export { FirstPage } from './FirstPage';
