export { PassengerInboxThreadScreen as default } from '../../communication/thread/inbox_thread_screen';
