import { androidSecrets } from './secrets';

export const secrets = androidSecrets();

export const { getItem: getItemAsync, setItem: setItemAsync, deleteItem: deleteItemAsync } = secrets;
