export { AccountAccessScreen as default } from '../../sign_in/access/account_access_screen';
