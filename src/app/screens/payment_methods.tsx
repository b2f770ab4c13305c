export { PassengerPaymentMethodsScreen as default } from '../../account/payment_methods_screen';
