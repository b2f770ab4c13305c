export { WalletScreen as default } from '../../account/wallet/wallet_screen';
