/** Under this name the system knows the client: in the task bar, in dialogs and in the key ring. */
export const APP_NAME = 'Movara';
