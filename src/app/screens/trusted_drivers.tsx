export { TrustedDriversScreen as default } from '../../account/trusted_drivers/trusted_drivers_screen';
