import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import type { PaymentAnswer, RefundOutcome } from '#domain/order/order-balance';
import type { ReturnDetails } from '#domain/order/returned-items';
import type { GatewayName } from '#domain/payment/gateways';
import type { GeocodingResponse } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { Role } from '#domain/user/role';
import type { SignInMode, User } from '#domain/user/user';

export interface UserTopics
  extends
    SignInTopics,
    ProfileTopics,
    UserAdministrationTopics,
    AddressTopics,
    OrderListTopics,
    OrderActionTopics {}

/** Published after a sign-in. A new user is then asked for their details. */
interface SignInTopics {
  'user:userAlreadyExists': [uid: string];
  'user:userCreatedSuccessfully': [
    uid: string,
    name: string,
    email: string,
    phoneNo: string,
    mode: SignInMode,
  ];
  'user:updateNameOfNewUser': [
    name: string,
    email: string,
    uid: string,
    phoneNo: string,
    birthday: string,
    gstNo: string | undefined,
    customInput: string | undefined,
  ];
  'user:updateNameOfNewUserSuccess': [];
}

/** The signed-in user's profile. */
interface ProfileTopics {
  'user:getUserInfo': [];
  /** Undefined if the user has no document. */
  'user:publishUserInfo': [user: WithId<User> | undefined];
  /** The "return" mode publishes nothing; call the service method instead. `uid` defaults to the signed-in user. */
  'user:getUserDetails': [mode: 'event' | 'return', uid?: string];
  'user:publishUserDetails': [user: WithId<User> | undefined];
  'user:updateUserDetails': [name: string, email: string, birthday: string, role: Role | undefined];
  'user:updateUserDetailsSuccess': [];
  'user:addUserImage': [dataUrl: string];
  'user:uploadProdilePicSuccess': [url: string];
  'user:uploadProdilePicFailure': [];
  /** The stored sub-role and price visibility have been refreshed from the server. */
  'user:pricingAccessUpdated': [];
  /** The stored permissions of the signed-in manager have been refreshed from the server. */
  'user:permissionsUpdated': [];
  'user:acceptTermsAndConds': [uid: string];
  'user:termsAndCondsAcceptedSuccess': [];
  /** The app's language was changed. Does nothing for a guest. */
  'user:saveLanguage': [code: string];
  'user:setActiveVacation': [vacations: User['vacations']];
  'user:vacationsSuccess': [];
  'user:getVacationsDetails': [];
  'user:publishVacationsDetails': [vacations: User['vacations'] | undefined, name: string | undefined];
  'user:setPaytmNo': [phoneNo: string];
  'user:setPaytmNoSuccess': [];
  'user:setPhonePeNo': [phoneNo: string];
  'user:setPhonePeNoSuccess': [];
  'user:setUpiId': [upiId: string];
  'user:setUpiIdSuccess': [];
}

/** The roles that an administrator can give. */
export type AssignedRole = 'admin' | 'user' | 'delivery agent';
export type AssignedSubRole = 'retailer' | 'notRetailer';

/** User management for admins. Changes trigger a refresh of the user lists. */
interface UserAdministrationTopics {
  'user:changeRole': [role: AssignedRole, uid: string];
  'user:changeRoleSuccess': [role: AssignedRole];
  'user:changeSubRole': [subRole: AssignedSubRole, uid: string, name: string];
  'user:changeSubRoleSuccess': [message: string];
  'user:blockUser': [uid: string];
  'user:userBlockedSuccessfully': [];
  'user:unblockUser': [uid: string];
  'user:userUnblockedSuccessfully': [];
  'user:blockAndDeleteData': [uid: string];
  'user:userBlockedAndDeleteDataSuccessfully': [];
  'user:setDefaultDeliveryAgentToUser': [agentUid: string, uid: string];
  'user:setDefaultDeliveryAgentToUserSuccess': [];
  /** Publishes the agents, and again after every change. */
  'user:getAllDeliveryAgents': [];
  'user:publishAllDeliveryAgents': [agents: WithId<User>[]];
  'user:noDeliveryAgents': [];
}

/** The signed-in user's address book. Any type other than "billing" means a delivery address. */
interface AddressTopics {
  /** Publishes the addresses newest first, and again after every change. A new request replaces the previous one. */
  'user:getAllSavedAddresses': [];
  'user:publishAllSavedAddresses': [addresses: WithId<Address>[]];
  'user:saveNewAddress': [address: Address, type: string | undefined];
  'user:newAddressSaved': [];
  'user:editSavedAddress': [address: WithId<Address>, type: string | undefined];
  'user:addressEditSuccess': [];
  'user:deleteAddress': [address: WithId<Address>];
  'user:deleteAddressSuccess': [];
  'user:getAddressFromLatLng': [lat: number, lng: number];
  'user:addressValueFromLatLng': [response: GeocodingResponse];
  'user:errorInGettingAddress': [];
}

/** Lists are published in full, newest first, and again whenever a loaded order changes. */
interface OrderListTopics {
  /** `orderId` is the order number shown to users, not the document id. */
  'user:getOrderDetailsWithOrderId': [orderId: number];
  'user:publishOrderDetailsWithOrderId': [orders: WithId<Order>[]];
  /** `uid` defaults to the signed-in user. */
  'user:getAllOrdersOfUser': [uid?: string];
  /** The orders loaded so far, newest first, after every change. */
  'user:publishAllOrdersOfUser': [orders: WithId<Order>[]];
  'user:noOrderHistoryOfUser': [];
  'user:loadMoreOrdersOfUser': [];
  'user:noMoreOrdersOfUser': [];
  /** Stops the updates of this user's orders. */
  'user:removeOrdersOfUserSubs': [uid?: string];

  /** Open orders: pending, confirmed or dispatched. */
  'user:getPendingOrdersForAdmin': [];
  'user:loadMorePendingOrdersForAdmin': [];
  'user:publishPendingOrdersForAdmin': [orders: WithId<Order>[]];
  'user:noPendingOrdersForAdmin': [];
  'user:noMorePendingOrdersForAdmin': [];
  'user:removePendingOrdersSubs': [];
  'user:getCompletedOrdersForAdmin': [];
  'user:loadMoreCompletedOrdersForAdmin': [];
  'user:publishCompletedOrdersForAdmin': [orders: WithId<Order>[]];
  'user:noCompletedOrdersForAdmin': [];
  'user:noMoreCompletedOrdersForAdmin': [];
  'user:removeCompletedOrdersSubs': [];
  'user:getProductsNeedToDeliverForAdmin': [];
  'user:loadMoreProductsNeedToDeliverForAdmin': [];
  'user:publishProductsNeedToDeliverForAdmin': [orders: WithId<Order>[]];
  'user:noMoreProductsNeedToDeliverForAdmin': [];
}

/** Actions on a placed order. `orderId` is the order number. The server posts the chat note of each status change. */
interface OrderActionTopics {
  'user:rejectOrderByAdmin': [orderId: number];
  'user:rejectedOrderSuccessfully': [];
  /** Only the numbers of pieces are taken from `order`; the server calculates the amounts. */
  'user:confirmOrderByAdmin': [order: Order, orderId: number];
  'user:confirmedOrderSuccessfully': [];
  /** `from` is the status that staff have seen. The goods may have left since. */
  'user:cancelOrderByAdmin': [orderId: number, reason: string, from?: OrderStatus];
  'user:cancelledOrderSuccessfully': [];
  'user:dispatchOrderByAdmin': [orderId: number, message: string];
  'user:dispatchedOrderSuccessfully': [];
  'user:deliverOrderByAdmin': [orderId: number];
  'user:deliveredOrderSuccessfully': [];
  /** `amount` is what staff have seen as reported. */
  'user:reviewManualPayment': [orderId: number, amount: number, answer: PaymentAnswer];
  /** `amount` is what staff have seen as owed. */
  'user:recordManualRefund': [orderId: number, amount: number, outcome: RefundOutcome];
  /** `refundAmount` is the price of all items that have come back, and not only of the last ones. */
  'user:returnOrderByAdmin': [
    orderId: number,
    refundAmount: number,
    order: WithId<Order>,
    details?: ReturnDetails,
  ];
  'user:returnedOrderSuccessfully': [];
  /** `isRejected` is false if the server could not be reached. */
  'user:returnedOrderFailure': [isRejected: boolean];
  'user:assignDeliveryAgent': [agentUid: string, orderId: number];
  'user:assignDeliveryAgentSuccess': [];

  /** `from` is the status that the customer saw. The request conflicts if the order has moved on. */
  'user:cancelOrderByUser': [orderId: number, reason: string, from?: OrderStatus];
  'user:cancelledOrderByUserSuccessfully': [];
  'user:setPaymentModeOfOrderByUser': [mode: GatewayName, orderId: number];
  'user:setPaymentModeOfOrderByUserSuccessfully': [];

  /** These act on the copies in users/{uid}/orders. `orderId` is the copy's document id. */
  'user:completeOrder': [uid: string, orderId: string];
  'user:completeOrderSuccess': [];
  'user:cancelOrder': [orderId: string];
  'user:cancelOrderSuccess': [];
  'user:deletePrdouctFromChatAndOrders': [orderId: string, messageId: string, productId: string];
  'user:deleteProductSuccesss': [];
}
