#include "depot/warehouse_tree.h"

warehouse_tree::warehouse_tree(ControlOwner *owner, const Design &design) : code_tree(owner, design)
{
    i_i_levelcount = 4;   // one of warehouses, three of categories
    i_b_showdata = false; // users do not know the keys of warehouses
}

tree_query warehouse_tree::pfc_need_data(int, int parentlevel, const QString &parentdata)
{
    if (parentlevel == 0)
        return {"select cast(ckcode as varchar(20)) code, ckmc from p_stock order by ckcode"};
    // Each level adds as many characters to the code above as its digit in levellen says.
    return {"select val, display from t_dict d join t_dictlist l on l.dictid = d.dictid"
            " where d.dictid = 'SPDL' and length(val) > length(:above)"
            " and length(val) = length(:above) + cast('0' || substr(levellen, :level, 1) as integer)"
            " and upper(substr(val, 1, length(:above))) = upper(:above) order by val",
            {parentlevel > 1 ? parentdata : QString(""), parentlevel}};
}
