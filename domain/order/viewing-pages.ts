/** Managers of these pages can look at any order. Changing one takes the permission "admin-orders". */
export const orderViewingPages = ['admin-orders', 'admin-allusers', 'admin-home'];
