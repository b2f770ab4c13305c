export { PassengerReceiptScreen as default } from '../../post_ride/receipt/receipt_screen';
