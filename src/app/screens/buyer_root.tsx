export { BuyerWorkspace as default } from '../../marketplace/workspace/buyer_workspace';
