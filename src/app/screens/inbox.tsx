export { PassengerInboxScreen as default } from '../../communication/inbox/inbox_screen';
