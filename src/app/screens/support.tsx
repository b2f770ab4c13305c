export { PassengerSupportScreen as default } from '../../account/support_screen';
