export { ActiveRideChatScreen as default } from '../../communication/chat/active_ride_chat_screen';
